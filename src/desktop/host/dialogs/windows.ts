/*
 * Turns a file request or a question into a PowerShell command that shows a Windows Forms dialog.
 * A shared opening reads the request from an environment variable and makes the owner window, and
 * then one of two bodies shows its dialog. Declining exits with 1 and an error with 2, so the two
 * can be told apart. Chosen paths come back in one line parted by `|`, which `chosenPaths` splits,
 * while a question is answered by the exit code alone.
 */
import {
  type DialogCommand,
  type DialogProgram,
  type FileRequest,
  filterLabel,
  type Question,
} from './program';

/**
 * The request arrives as JSON in the environment. The unseen owner keeps the dialog in front, and takes the
 * hiding that a process started without a console applies to its first window.
 */
function powershell(body: string, request: unknown): DialogCommand {
  // `Stop` turns ordinary errors into ones that `trap` catches; without it the script would run on
  // after a failed line and could still end with 0. The body relies on `$request` and `$owner`, so
  // it has to come last.
  const script = `
$ErrorActionPreference = 'Stop'
trap { [Console]::Error.WriteLine([string]$_); exit 2 }
Add-Type -AssemblyName System.Windows.Forms
[Windows.Forms.Application]::EnableVisualStyles()
$request = ConvertFrom-Json $env:DESKTOP_DIALOG
$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true; Opacity = 0; ShowInTaskbar = $false }
$owner.Show()
${body.trim()}`;
  // The script's text doesn't depend on the request, so quotes or dollar signs in a title or path
  // need no escaping for PowerShell.
  return {
    args: ['-NoProfile', '-NonInteractive', '-Command', script],
    environment: { DESKTOP_DIALOG: JSON.stringify(request) },
  };
}

/** The answer goes out as UTF-8 bytes, since the console's own encoding loses letters. */
const FILE_DIALOG = `
if ($request.kind -eq 'folder') {
  $dialog = New-Object Windows.Forms.FolderBrowserDialog
  $dialog.Description = $request.title
  $dialog.SelectedPath = $request.folder
} else {
  if ($request.kind -eq 'save') {
    $dialog = New-Object Windows.Forms.SaveFileDialog
    $dialog.OverwritePrompt = -not $request.replacesNothing
  } else {
    $dialog = New-Object Windows.Forms.OpenFileDialog
    $dialog.Multiselect = $request.kind -eq 'files'
  }
  $dialog.Title = $request.title
  $dialog.SupportMultiDottedExtensions = $true
  $dialog.Filter = $request.filter
  $dialog.InitialDirectory = $request.folder
  $dialog.FileName = $request.fileName
}
if ($dialog.ShowDialog($owner) -ne 'OK') { exit 1 }
if ($request.kind -eq 'folder') { $paths = $dialog.SelectedPath } else { $paths = $dialog.FileNames }
$bytes = [Text.Encoding]::UTF8.GetBytes(@($paths) -join '|')
$output = [Console]::OpenStandardOutput()
$output.Write($bytes, 0, $bytes.Length)
$output.Flush()`;

/** The system's message box has no labels of one's own. */
const QUESTION_FORM = `
$form = New-Object Windows.Forms.Form -Property @{
  AutoSize = $true; AutoSizeMode = 'GrowAndShrink'; FormBorderStyle = 'FixedDialog'; StartPosition = 'CenterScreen'
  MinimizeBox = $false; MaximizeBox = $false; ShowInTaskbar = $false; TopMost = $true
}
$rows = New-Object Windows.Forms.FlowLayoutPanel -Property @{ AutoSize = $true; FlowDirection = 'TopDown'; Padding = '12, 12, 12, 12' }
$text = New-Object Windows.Forms.Label -Property @{ AutoSize = $true; MaximumSize = '440, 0'; UseMnemonic = $false; Text = $request.text }
$keys = New-Object Windows.Forms.FlowLayoutPanel -Property @{ AutoSize = $true; Anchor = 'Right'; Margin = '0, 16, 0, 0' }
$accept = New-Object Windows.Forms.Button -Property @{ AutoSize = $true; DialogResult = 'OK'; Text = $request.acceptLabel }
$cancel = New-Object Windows.Forms.Button -Property @{ AutoSize = $true; DialogResult = 'Cancel'; Text = $request.cancelLabel }
$keys.Controls.AddRange(@($accept, $cancel))
$rows.Controls.AddRange(@($text, $keys))
$form.Controls.Add($rows)
$form.AcceptButton = $accept
$form.CancelButton = $cancel
if ($form.ShowDialog($owner) -ne 'OK') { exit 1 }`;

export const windows: DialogProgram = {
  cancelledExitCodes: [1],

  fileCommand(request: FileRequest): DialogCommand {
    // The dialog takes names and patterns in turn, all parted by `|`. Images with `png` and `jpg`,
    // followed by All with `*`, become `Images|*.png;*.jpg|All|*.*`. A stray `|` in a name would
    // shift every later pair, which is why names go through `filterLabel`.
    const filter = request.filters.map((one) => {
      const patterns = one.extensions.map((extension) => (extension === '*' ? '*.*' : `*.${extension}`));
      return `${filterLabel(one)}|${patterns.join(';')}`;
    });
    // The script reads this joined `filter`, not the list `filters` that travels along with it.
    // Without filters it is an empty string, and the folder dialog ignores it.
    return powershell(FILE_DIALOG, { ...request, filter: filter.join('|') });
  },

  /** No file name on Windows holds the parting sign. */
  chosenPaths(output: string): string[] {
    // The script writes raw bytes without a closing newline, so nothing has to be trimmed. Empty
    // output gives an empty list rather than one empty path.
    return output.split('|').filter(Boolean);
  },

  questionCommand(question: Question): DialogCommand {
    // Only the accept button yields `OK`. The cancel button, Escape and closing the window all
    // lead to exit code 1.
    return powershell(QUESTION_FORM, question);
  },
};
