/** What the user is told of a disk, or of a place on it, that stops a job. */
export const DISK_FAULTS = {
  isFull: 'The disk is full.',
  isReadOnly: 'This disk can only be read. Choose another one.',
  nameIsTooLong: 'This name is too long for the disk. Choose a shorter one.',
  nameIsRefused: 'This disk does not take such a name. Choose another one, without ? * : | < > " and \\.',
  hasGone: 'The disk has gone or is damaged.',
  isInUse: 'Another program is using that file. Close it there and try again.',
  isClosed: 'You have no permission to use that file or folder. Choose another place.',
} as const;
