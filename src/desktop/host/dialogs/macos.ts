/*
 * Turns a file request or a question into `osascript` arguments: a JavaScript program that shows
 * an AppKit panel or alert, with the request as JSON behind it. Both scripts leave with 1 when the
 * user declines, while an error inside them ends with 2, which `cancelledExitCodes` doesn't list.
 * The file panel answers with a JSON array of paths, and `chosenPaths` reads it back.
 */
import type { DialogCommand, DialogProgram, FileRequest, Question } from './program';

/** The request arrives as JSON in the script's first argument. */
function osascript(body: string, request: unknown): DialogCommand {
  // The body is pasted in as code, while the request's values reach it only through `args[0]`.
  // What the body returns becomes the result of `run`, which `osascript` prints.
  const script = `
ObjC.import('AppKit');
ObjC.import('stdlib');
function run(args) {
  try {
    const request = JSON.parse(args[0]);
    const application = $.NSApplication.sharedApplication;
    application.setActivationPolicy($.NSApplicationActivationPolicyAccessory);
    application.activateIgnoringOtherApps(true);
    ${body.trim()}
  } catch (error) {
    console.log(String(error));
    $.exit(2);
  }
}`;
  return { args: ['-l', 'JavaScript', '-e', script, JSON.stringify(request)] };
}

/**
 * A save panel has a single URL, which is wrapped in an array so that each kind answers in the
 * same form.
 */
const FILE_PANEL = `
    const saves = request.kind === 'save';
    const panel = saves ? $.NSSavePanel.savePanel : $.NSOpenPanel.openPanel;
    if (request.title) panel.setMessage($(request.title));
    if (request.buttonLabel) panel.setPrompt($(request.buttonLabel));
    panel.setDirectoryURL($.NSURL.fileURLWithPath($(request.folder)));
    panel.setCanCreateDirectories(true);
    if (saves) {
      panel.setNameFieldStringValue($(request.fileName));
    } else {
      panel.setCanChooseFiles(request.kind !== 'folder');
      panel.setCanChooseDirectories(request.kind === 'folder');
      panel.setAllowsMultipleSelection(request.kind === 'files');
      if (request.fileTypes.length > 0) panel.setAllowedFileTypes($(request.fileTypes));
    }
    if (Number(panel.runModal) !== 1) $.exit(1);
    const paths = saves ? [panel.URL.path] : panel.URLs.valueForKey($('path'));
    return JSON.stringify(ObjC.deepUnwrap($(paths)));`;

/**
 * The order of the buttons matters: the first one added counts as acceptance, and any other result
 * exits with 1.
 */
const ALERT = `
    const alert = $.NSAlert.alloc.init;
    alert.setMessageText($(request.text));
    alert.addButtonWithTitle($(request.acceptLabel));
    alert.addButtonWithTitle($(request.cancelLabel));
    if (Number(alert.runModal) !== Number($.NSAlertFirstButtonReturn)) $.exit(1);`;

export const macos: DialogProgram = {
  cancelledExitCodes: [1],

  fileCommand(request: FileRequest): DialogCommand {
    return osascript(FILE_PANEL, { ...request, fileTypes: fileTypes(request) });
  },

  chosenPaths(output: string): string[] {
    return JSON.parse(output) as string[];
  },

  questionCommand(question: Question): DialogCommand {
    return osascript(ALERT, question);
  },
};

/** The panel has one list for all filters, and knows a file by what follows its last dot. Empty allows all. */
function fileTypes({ filters }: FileRequest): string[] {
  const extensions = filters.flatMap((filter) => filter.extensions);
  // One `*` in any filter lifts the limit for all of them. The script skips `setAllowedFileTypes`
  // for an empty list.
  if (extensions.includes('*')) return [];
  // So `tar.gz`, `gz` and `png` become `gz` and `png`. Without a dot `lastIndexOf` gives -1, and
  // the slice from 0 keeps the whole extension.
  return [...new Set(extensions.map((extension) => extension.slice(extension.lastIndexOf('.') + 1)))];
}
