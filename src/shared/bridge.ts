/*
 * Keeps one constant table of operations and reads it in two ways. At compile time, conditional
 * types turn its entries into the method signatures of the window's object; at run time, the same
 * entries tell which names are calls and whether given arguments fit. An argument pairs a name
 * with a check, and the check's type flows through Call into the signature, so both readings start
 * from one value. Pushes have no arguments to check and carry just a payload type. A name that
 * comes in as a plain string has to pass isCallName before argumentFault, which reads the entry's
 * checks without asking whether there are any.
 */
import {
  bytes,
  type Check,
  finiteNumber,
  flag,
  listOf,
  oneOf,
  optional,
  orNull,
  recordWith,
  text,
  wholeNumber,
} from './checks';
import type { Animation } from './media/animation';
import type { TimeRange } from './project/time';
import type { CaptionsProgress, CaptionsReadiness, CaptionsResult, ForeignText } from './types/captions';
import { type CaptureSource, type CaptureState, type PrompterText, SOURCE_ORDER } from './types/capture';
import type { CleanProgress, CleanRequest, CleanResult } from './types/denoise';
import type { DrawnFrame, ExportProgress, ExportResult, ExportSettings } from './types/exportJob';
import type { FeedbackSendResult, FeedbackShot } from './types/feedback';
import type {
  FxEditorClosed,
  FxEditorRequest,
  FxEditorResult,
  FxEditorState,
  FxRenderProgress,
  PluginScan,
  StemResult,
} from './types/fx';
import type { LutPick } from './types/lut';
import type { McpCallRequest, McpServerState, McpToolResult } from './types/mcp';
import type {
  Filmstrip,
  MediaNow,
  MediaProbe,
  OpenedProject,
  PartialFile,
  PlaybackState,
  ProjectFileChange,
  ProxyProgress,
  RecoveryCopy,
  SpectrumLevels,
  WaveformPeaks,
} from './types/media';
import type { Project } from './types/project';
import type { PublishTextRequest, PublishTextResult } from './types/publish';
import type { SequenceJob, SequenceProgress, SequenceResult, SequenceScan } from './types/sequence';
import type { ApiKeyState, ThumbnailLogEntry, ThumbnailRequest, ThumbnailResult } from './types/thumbnail';
import type {
  PublishFiles,
  PublishJob,
  PublishOutcome,
  PublishProgress,
  YouTubeState,
} from './types/youtube';

/**
 * Everything that crosses between the editor window and the main process. The window's `velloc` object, the
 * main process's handlers and the checks of arguments are all derived from this table: a new operation is one
 * new line here and one handler.
 */

interface Argument<T> {
  /**
   * Shown to whoever reads the message of argumentFault. Arguments are matched by position, so
   * changing a name changes no call.
   */
  readonly name: string;
  /**
   * Used in two ways: accepts decides about a value at run time, and T becomes the parameter's
   * type in the window's method.
   */
  readonly check: Check<T>;
}

/**
 * An operation that takes checked arguments and gives an answer. Args and Answer exist for the
 * compiler alone; at run time an entry holds its kind and its list of checks.
 */
export interface Call<Args extends readonly unknown[] = readonly unknown[], Answer = unknown> {
  /**
   * Tells calls from pushes twice over: isCallName reads it at run time, and NamesOf matches on
   * its literal type.
   */
  readonly kind: 'call';
  /**
   * In the order in which the caller passes them, since argumentFault pairs checks and values by
   * index. Here each check is widened to unknown; the exact types live on in Args.
   */
  readonly args: readonly Argument<unknown>[];
  /** Only for the compiler. */
  readonly types?: (...args: Args) => Answer;
}

/**
 * A message that comes without being asked for, so it has a payload and no answer.
 */
export interface Push<Payload = unknown> {
  readonly kind: 'push';
  /**
   * Left unset by push. Without this member Payload would appear nowhere in the type, and
   * PushPayload would have nothing to infer it from.
   */
  readonly types?: (payload: Payload) => void;
}

/**
 * Turns a tuple of checks into a parameter list, taking off the last one and recursing on the rest
 * until the empty tuple ends it. A type that admits undefined becomes a parameter that may be left
 * out; one that admits null must still be passed. Checks for string and then string | undefined
 * give [string, last?: string]. Optional arguments belong at the end: one that stands before a
 * required argument cannot be skipped, as places are counted.
 */
type ArgumentTypes<Checks extends readonly Argument<unknown>[]> = Checks extends readonly [
  ...infer Rest extends readonly Argument<unknown>[],
  Argument<infer Last>,
]
  ? undefined extends Last
    ? [...ArgumentTypes<Rest>, last?: Exclude<Last, undefined>]
    : [...ArgumentTypes<Rest>, Last]
  : [];

/**
 * T is inferred from the check, so an entry need not state its argument's type a second time.
 */
function arg<T>(name: string, check: Check<T>): Argument<T> {
  return { name, check };
}

/** Called twice, since the answer's type is written and the arguments' types are read off their checks. */
function call<Answer = void>() {
  // TypeScript infers either all type arguments of a call or none, so the written Answer and the
  // inferred Args need a function each. Args is inferred as a tuple, which keeps the type and
  // place of each check for ArgumentTypes. With no type given, as in call()(path), the answer is
  // void.
  return <const Args extends readonly Argument<unknown>[]>(
    ...args: Args
  ): Call<ArgumentTypes<Args>, Answer> => ({
    kind: 'call',
    args,
  });
}

/**
 * Needs no second step as call does, because the payload's type is simply written and nothing has
 * to be inferred beside it.
 */
function push<Payload = void>(): Push<Payload> {
  return { kind: 'push' };
}

/**
 * Arguments that several operations share. This one and path use the same check and differ in the
 * name that a fault message shows.
 */
const filePath = arg('filePath', text);
const path = arg('path', text);
/**
 * For operations that must be given a path, such as saveSrt. The pickers, such as pickExportPath,
 * build an optional argument of the same name instead.
 */
const defaultPath = arg('defaultPath', text);
/**
 * Project is written out because the empty table names no fields from which the type could be
 * read.
 */
const projectDocument = arg('project', recordWith<Project>({}));
/**
 * For pictures that cross as one string, as in writeTitle. Those of writeDrawnFrames and
 * renderFrame go through the bytes check instead.
 */
const pngBase64 = arg('pngBase64', text);

/**
 * A key is the name of the window's method and also opens the fault message, so renaming one
 * changes both. The closing satisfies tests the entries yet keeps the exact type of each; a plain
 * annotation would blur the keys to string and lose the signatures. It uses never because
 * parameters are compared in reverse: a function with any parameters fits one that takes never.
 */
export const BRIDGE = {
  pickMediaFiles: call<string[]>()(),
  probeMedia: call<MediaProbe>()(filePath),
  mediaPart: call<PartialFile | null>()(filePath),
  mediaNow: call<MediaNow>()(filePath, arg('knownMark', orNull(text))),
  getWaveform: call<WaveformPeaks>()(filePath),
  getSpectrum: call<SpectrumLevels>()(filePath),
  getFilmstrip: call<Filmstrip>()(filePath, arg('durationSec', finiteNumber)),
  getAnimation: call<Animation | null>()(filePath),
  getFilmSound: call<string>()(filePath),
  preparePlayback: call<PlaybackState>()(
    filePath,
    arg('unplayable', optional(text)),
    arg('isOnlySlow', optional(flag)),
  ),
  prepareStoredColors: call<PlaybackState>()(filePath, arg('unplayable', optional(text))),
  /** Whether a graphics card draws the window. */
  hasGraphicsCard: call<boolean>()(),
  onProxyProgress: push<ProxyProgress>(),
  mediaMissing: call<string[]>()(arg('paths', listOf(text))),
  mediaLocate: call<string | null>()(arg('fileName', text)),
  mediaFindByName: call<Record<string, string>>()(arg('besidePath', text), arg('names', listOf(text))),
  saveProject: call<string | null>()(projectDocument, arg('existingPath', orNull(text)), arg('saveAs', flag)),
  projectFileChange: call<ProjectFileChange | null>()(path),
  openProject: call<OpenedProject | null>()(),
  openProjectPath: call<OpenedProject>()(path),
  recentProjects: call<string[]>()(),
  recentProjectsClear: call()(),
  pickExportPath: call<string | null>()(arg('defaultPath', optional(text))),
  pickAudioExportPath: call<string | null>()(arg('defaultPath', optional(text))),
  pickFramesFolder: call<string | null>()(arg('startFolder', optional(text))),
  nextExportPath: call<string>()(path),
  exportStart: call<ExportResult>()(
    projectDocument,
    arg('settings', recordWith<ExportSettings>({ outputPath: text, crf: finiteNumber })),
  ),
  onExportProgress: push<ExportProgress>(),
  exportCancel: call()(),
  renderFrame: call<Uint8Array>()(
    projectDocument,
    arg('frame', wholeNumber),
    arg('drawn', listOf(recordWith<DrawnFrame>({ clipId: text, png: bytes }))),
  ),
  revealFile: call()(path),
  writeStoryboard: call<string>()(pngBase64),
  makeDrawnFolder: call<string>()(arg('neededBytes', finiteNumber)),
  writeDrawnFrames: call()(
    arg('dir', text),
    arg('index', wholeNumber),
    arg('first', wholeNumber),
    arg('pngs', listOf(bytes)),
  ),
  repeatDrawnFrames: call()(
    arg('dir', text),
    arg('from', wholeNumber),
    arg('index', wholeNumber),
    arg('frames', listOf(wholeNumber)),
  ),
  removeDrawnFrames: call()(arg('dir', text)),
  writeTitle: call<string>()(pngBase64),
  pickImageFiles: call<string[]>()(),
  writePastedPicture: call<string>()(arg('base64', text), arg('ext', text)),
  pasteClipboardPicture: call<string | null>()(),
  copyPictureToClipboard: call<boolean>()(pngBase64),
  captureListSources: call<CaptureSource[]>()(arg('screenCount', wholeNumber)),
  captureSetSource: call<boolean>()(arg('id', text)),
  captureScreenStart: call()(arg('rawPath', text), arg('startAtMs', finiteNumber)),
  captureScreenState: call<CaptureState>()(),
  captureScreenStop: call()(),
  captureCloseScreens: call()(),
  captureOpenFile: call<string>()(arg('kind', oneOf(...SOURCE_ORDER)), arg('takeStamp', text)),
  captureAppend: call()(arg('rawPath', text), arg('data', bytes)),
  captureSave: call<string>()(
    arg('rawPath', text),
    arg('lateMs', wholeNumber),
    arg('voicePath', optional(text)),
  ),
  captureDiscard: call()(arg('rawPath', text)),
  captureFinishLost: call<string[]>()(),
  captureSaveLog: call<string>()(arg('text', text), arg('takeStamp', text)),
  captureSetPriority: call<string>()(arg('on', flag)),
  prompterPickText: call<PrompterText | null>()(),
  prompterReadText: call<string | null>()(path),
  gradePickLut: call<LutPick>()(),
  gradeReadLut: call<string | null>()(path),
  captionsReadiness: call<CaptionsReadiness>()(arg('modelId', text)),
  captionsMake: call<CaptionsResult>()(arg('mediaPath', text), arg('modelId', text)),
  onCaptionsProgress: push<CaptionsProgress>(),
  captionsCancel: call()(),
  speechShare: call<number>()(
    path,
    arg('ranges', listOf(recordWith<TimeRange>({ startSec: finiteNumber, endSec: finiteNumber }))),
  ),
  saveSrt: call<string | null>()(defaultPath, arg('text', text)),
  saveCaptionText: call<string | null>()(defaultPath, arg('text', text)),
  publishMake: call<PublishTextResult>()(
    arg(
      'req',
      recordWith<PublishTextRequest>({
        videoPath: text,
        transcript: text,
        durationSec: finiteNumber,
        chapters: optional(text),
      }),
    ),
  ),
  readSrt: call<ForeignText>()(path),
  nanoBananaKeyState: call<ApiKeyState>()(),
  nanoBananaKeySave: call<ApiKeyState>()(arg('key', text), arg('model', text)),
  nanoBananaKeyClear: call<ApiKeyState>()(),
  nanoBananaKeyPage: call()(),
  pickThumbnailShots: call<string[]>()(),
  writeThumbnailShot: call<string>()(pngBase64, arg('name', text)),
  pickThumbnailPath: call<string | null>()(arg('defaultPath', optional(text))),
  thumbnailMake: call<ThumbnailResult>()(
    arg(
      'request',
      recordWith<ThumbnailRequest>({
        srtText: text,
        shotPaths: listOf(text),
        aspect: oneOf('16:9', '9:16'),
        notes: text,
        outputPath: text,
      }),
    ),
  ),
  thumbnailCancel: call()(),
  thumbnailLog: call<ThumbnailLogEntry[]>()(),
  thumbnailLogClear: call()(),
  onThumbnailLog: push<ThumbnailLogEntry>(),
  autosaveWrite: call()(projectDocument, arg('projectPath', orNull(text))),
  autosaveClear: call()(),
  recoveryList: call<RecoveryCopy[]>()(),
  recoveryDiscard: call()(arg('file', text)),
  onCloseRequested: push<undefined>(),
  confirmClose: call()(),
  youtubeState: call<YouTubeState>()(),
  youtubeLoadClient: call<YouTubeState | null>()(),
  youtubeCheck: call<YouTubeState>()(),
  youtubeSignIn: call<YouTubeState | null>()(),
  youtubeSignOut: call<YouTubeState>()(),
  youtubeFiles: call<PublishFiles>()(arg('videoPath', text), arg('captionsLanguage', text)),
  youtubePublish: call<PublishOutcome>()(
    arg(
      'job',
      recordWith<PublishJob>({
        videoPath: text,
        title: text,
        description: text,
        tags: listOf(text),
        categoryId: text,
        madeForKids: flag,
        thumbnailPath: orNull(text),
        captionsPath: orNull(text),
        captionsLanguage: text,
      }),
    ),
  ),
  onYouTubeProgress: push<PublishProgress>(),
  youtubeUnfinished: call<PublishJob | null>()(),
  youtubeGiveUp: call()(),
  youtubeCancel: call()(),
  youtubeOpen: call()(arg('url', text)),
  openWebsite: call()(arg('page', text)),
  devToolsAllowed: call<boolean>()(),
  toggleDevTools: call()(),
  feedbackHasAddress: call<boolean>()(),
  feedbackShot: call<FeedbackShot>()(),
  feedbackSend: call<FeedbackSendResult>()(arg('note', text), arg('withShot', flag)),
  feedbackDiscard: call()(),
  sequencePickFolder: call<string | null>()(arg('startFolder', optional(text))),
  sequenceScan: call<SequenceScan>()(arg('folder', text)),
  sequenceRender: call<SequenceResult>()(
    arg('job', recordWith<SequenceJob>({ folder: text, fps: finiteNumber, name: text })),
  ),
  onSequenceProgress: push<SequenceProgress>(),
  sequenceCancel: call()(),
  fxScan: call<PluginScan>()(arg('rescan', flag)),
  fxAddFolder: call<string | null>()(),
  fxRender: call<StemResult>()(projectDocument, arg('trackId', text)),
  fxGiveUp: call()(arg('key', text)),
  onFxRenderProgress: push<FxRenderProgress>(),
  fxOpenEditor: call<FxEditorResult>()(
    arg(
      'req',
      recordWith<FxEditorRequest>({
        trackId: text,
        slotId: text,
        plugin: recordWith({ modulePath: text, classId: text, name: text }),
        component: text,
        controller: text,
        title: text,
      }),
    ),
  ),
  fxShowStates: call()(arg('slotId', text), arg('component', text), arg('controller', text)),
  fxCloseEditor: call()(arg('slotId', text)),
  onFxEditorState: push<FxEditorState>(),
  onFxEditorClosed: push<FxEditorClosed>(),
  cleanPrepare: call<CleanResult>()(arg('req', recordWith<CleanRequest>({ path: text }))),
  cleanGiveUp: call()(arg('askKey', text)),
  onCleanProgress: push<CleanProgress>(),
  mcpSetEnabled: call<McpServerState>()(arg('on', flag)),
  onMcpCall: push<McpCallRequest>(),
  mcpReply: call()(arg('id', wholeNumber), arg('result', recordWith<McpToolResult>({}))),
} as const satisfies Record<string, Call<never> | Push<never>>;

type Table = typeof BRIDGE;
/**
 * Maps each key to itself or to never, then looks up all keys at once. The result is a union from
 * which never drops out, so saveProject lands in CallName and onExportProgress in PushName.
 */
type NamesOf<Kind> = { [K in keyof Table]: Table[K] extends { kind: Kind } ? K : never }[keyof Table];

export type CallName = NamesOf<'call'>;
export type PushName = NamesOf<'push'>;
/**
 * The arguments are inferred from the parameters of the entry's types member. For revealFile this
 * is a tuple with the one path.
 */
export type CallArgs<K extends CallName> = Table[K] extends Call<infer Args, unknown> ? Args : never;
/**
 * Here never stands for the arguments so that an entry matches whatever it takes; unknown in that
 * place would turn away entries with narrower parameters.
 */
export type CallAnswer<K extends CallName> = Table[K] extends Call<never, infer Answer> ? Answer : never;
export type PushPayload<K extends PushName> = Table[K] extends Push<infer Payload> ? Payload : never;

/**
 * The answer is wrapped in a promise even for operations declared void, so the window can await
 * them and learn of a failure.
 */
type CallMembers = { readonly [K in CallName]: (...args: CallArgs<K>) => Promise<CallAnswer<K>> };
/**
 * A push turns into a method that takes a listener, whose parameter is the entry's payload: for
 * onExportProgress an ExportProgress.
 */
type PushMembers = {
  readonly [K in PushName]: (listener: (payload: PushPayload<K>) => void) => () => void;
};

/** Answered inside the window. `DroppedFile` is the platform's file object. */
export interface LocalMembers<DroppedFile = unknown> {
  /** "darwin", "win32" or "linux". */
  readonly platform: string;
  /** The absolute path behind a dropped or picked file, or null when there is none. */
  pathForFile(file: DroppedFile): Promise<string | null>;
  /** Zooms the whole page; held within 0.25 to 3. */
  setUiScale(factor: number): void;
}

/** The window's one way to the main process. */
export type Velloc<DroppedFile = unknown> = CallMembers & PushMembers & LocalMembers<DroppedFile>;

/**
 * Object.keys is typed as plain strings, hence the cast; the filter then narrows the list to
 * CallName, as isCallName is a type guard. The names keep the table's order. This runs while the
 * module loads, so it must stay below BRIDGE, whereas isCallName is hoisted and may follow.
 */
export const CALL_NAMES = (Object.keys(BRIDGE) as (keyof Table)[]).filter(isCallName);

/**
 * Takes any string, so it can test a name before the table is read with it. The name of a push
 * gives false.
 */
export function isCallName(name: string): name is CallName {
  // The order matters: for an unknown name the lookup gives undefined, and reading its kind would
  // throw. Inherited names such as toString also stop at hasOwn.
  return Object.hasOwn(BRIDGE, name) && BRIDGE[name as keyof Table].kind === 'call';
}

/** The first thing wrong with a call's arguments, or null. */
export function argumentFault(name: CallName, args: readonly unknown[]): string | null {
  // Relies on a name that is a call. A push has no args, so the search below would throw on it.
  const wanted: readonly Argument<unknown>[] = BRIDGE[name].args;
  // Goes through the table's checks rather than the given values, so an argument left out is read
  // as undefined and its own check decides whether that will do. The search ends at the first
  // refusal.
  const wrong = wanted.find((argument, index) => !argument.check.accepts(args[index]));
  // The check's wants completes the sentence, so it has to be a phrase that fits after "must be".
  // A refused argument of revealFile gives: revealFile: "path" must be, followed by that phrase
  // and a full stop.
  return wrong ? `${name}: "${wrong.name}" must be ${wrong.check.wants}.` : null;
}
