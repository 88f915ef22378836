import { useLayoutEffect, useRef, useState } from 'react';
import { createReferenceTexts, ReferenceTextsProvider, type TypeNames } from '../Reference/referenceTexts';
import { DialogContainer, type DialogLayoutProps } from './Dialog/DialogContainer';
import { createDialogStateContainer, type DialogContainerProps } from './DialogStateContainer';
import type { HostValues } from './dialogState';
import { getShortcuts } from './shortcuts';
import { DialogStateProvider } from './withDialogState';

/** What the dialog uses of the shared library. */
export type DialogLibrary = DialogContainerProps['library'] & Parameters<typeof createReferenceTexts>[0];

export interface CitationDialogProps
  extends HostValues,
    Omit<DialogContainerProps, keyof HostValues | 'library'>,
    DialogLayoutProps {
  library: DialogLibrary;
  typeNames?: TypeNames;
}

/** The values that the dialog goes on following. All others are read when it is made. */
const watchedProps = [
  'activeChannel',
  'citations',
  'focus',
  'isAnonymousMode',
  'isUpdatingCitation',
  'searchErrorMessage',
  'searchHasMore',
  'searchResults',
  'searchAnswer',
  'lookupResults',
  'searchStatus',
] as const satisfies (keyof HostValues)[];

/** Searches references and puts them together as a citation. Its host searches, keeps the citation and inserts it. */
export function CitationDialog(props: CitationDialogProps) {
  const [{ container, shortcuts, texts }] = useState(() => {
    const made = createDialogStateContainer(props);
    return {
      container: made,
      shortcuts: getShortcuts(made),
      texts: createReferenceTexts(props.library, props.typeNames),
    };
  });

  const before = useRef(props);
  // Before the next key comes: what a host hands back late would undo what was typed since.
  useLayoutEffect(() => {
    const last = before.current;
    before.current = props;
    const changed = watchedProps.filter((name) => props[name] !== last[name]);
    if (changed.length > 0) {
      container.updateProps(Object.fromEntries(changed.map((name) => [name, props[name]])));
    }
  });

  const { emptyLibrary, inputDisabled, notification, searchResultsMaxHeight, toolBarButtons } = props;
  return (
    <DialogStateProvider value={container}>
      <ReferenceTextsProvider value={texts}>
        <DialogContainer
          shortcuts={shortcuts}
          emptyLibrary={emptyLibrary}
          inputDisabled={inputDisabled}
          notification={notification}
          searchResultsMaxHeight={searchResultsMaxHeight}
          toolBarButtons={toolBarButtons}
        />
      </ReferenceTextsProvider>
    </DialogStateProvider>
  );
}
