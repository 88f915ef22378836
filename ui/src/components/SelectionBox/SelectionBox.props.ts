import type { InputSize } from '../TextInput/TextInput.styles';
import type { TextInputVariant } from '../TextInput/TextInput.theme';
import type {
  CollectionCounts,
  CollectionRecord,
  CollectionsForLibrary,
  Library,
  PermissionCheck,
  SortKey,
} from './collections';
import type { SelectionMode } from './rows';

export interface SelectionBoxProps {
  /** Every folder and label that can be chosen. */
  allCollections: readonly CollectionRecord[];
  /** Libraries of others that the user belongs to. The user's own is always there. */
  libraries?: readonly Library[];
  collectionsForLibrary?: CollectionsForLibrary;
  /** How many references each collection holds, for the order by that. */
  collectionCounts?: CollectionCounts;
  /** What is chosen at first. Later changes are taken over. */
  initialSelectedItems?: readonly CollectionRecord[];
  /** Chosen again whenever nothing is. */
  defaultCollections?: readonly CollectionRecord[];
  selectionMode?: SelectionMode;
  sortkey?: { folder: SortKey; label: SortKey };
  canSelectMultiple?: boolean;
  canSelectLibrary?: boolean;
  canCreateFolders?: boolean;
  canCreateLabels?: boolean;
  /** A chosen library makes room while somebody types. */
  hideLibraryOnInputFocus?: boolean;
  /** Whether the user may add to a folder or library. Without it nothing is barred. */
  checkItemPermission?: PermissionCheck;
  /** Makes a collection in a library, and gives it when that has worked. */
  onCreateCollection?: (
    name: string,
    collectionType: 'folder' | 'label',
    libraryId: string,
  ) => Promise<CollectionRecord | undefined>;
  onSelectionUpdate?: (items: readonly CollectionRecord[], libraryId: string) => void;
  onToggleMenu?: (open: boolean) => void;
  placeholder?: string;
  /** Before the typed name, where the list offers to make a collection. */
  createNewText?: { folder: string; label: string };
  /** Characters, more than 5; longer names are cut. */
  maxChipLength?: number;
  inputSize?: InputSize;
  variant?: TextInputVariant;
  disabled?: boolean;
  autoFocus?: boolean;
  className?: string;
  /** Draws the list above the page instead of in the box. */
  menuInPortal?: boolean;
  /** The shadow tree that the box lives in. */
  shadowRoot?: ShadowRoot;
}
