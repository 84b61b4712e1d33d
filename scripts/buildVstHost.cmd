@echo off
rem Builds the program that runs audio plug-ins.
setlocal
set "HOST=%~dp0..\native\qz-vsthost"
set "BUILD=%~dp0..\build\qz-vsthost"
rem A terminal that was open when CMake was installed doesn't have it on its search path.
set "PATH=%PATH%;%ProgramFiles%\CMake\bin"
rem What was tried without a compiler would be tried again.
if exist "%BUILD%" rmdir /s /q "%BUILD%"
cmake -S "%HOST%" -B "%BUILD%" && cmake --build "%BUILD%" --config Release && cmake --install "%BUILD%" --prefix "%HOST%" && exit /b 0
echo.
echo It needs CMake and the compiler of Visual Studio. To install them:
echo   winget install Kitware.CMake
echo   winget install Microsoft.VisualStudio.2022.BuildTools --override "--passive --wait --add Microsoft.VisualStudio.Workload.VCTools --includeRecommended"
exit /b 1
