@echo off
rem Builds the program that runs audio plug-ins. Needs Visual Studio Build Tools and CMake.
setlocal
set HOST=%~dp0..\native\qz-vsthost
set BUILD=%~dp0..\build\qz-vsthost
cmake -S "%HOST%" -B "%BUILD%" && cmake --build "%BUILD%" --config Release && cmake --install "%BUILD%" --prefix "%HOST%"
