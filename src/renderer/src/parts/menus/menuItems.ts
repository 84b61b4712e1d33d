/** An entry of a context menu or of a side menu. */
export type MenuItem =
  | 'divider'
  | {
      /** Without one its place stays empty. */
      readonly icon: string | null;
      readonly label: string;
      /** Runs after the menu has closed. */
      readonly onPick?: () => void;
      /** Only side menus have dim entries. */
      readonly disabled?: boolean;
      /** Only context menus have red ones. */
      readonly danger?: boolean;
    };
