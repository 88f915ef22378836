/** The class of every select's outermost element, and the beginning of the class names of everything in it. */
export const CLASS_NAME_PREFIX = 'rf-ui-select';

/** Lines of an option that its owner draws. */
export const SELECT_OPTION_TITLE_CLASS = `${CLASS_NAME_PREFIX}-option-title`;
export const SELECT_OPTION_DESCRIPTION_CLASS = `${CLASS_NAME_PREFIX}-option-description`;

export const MENU_WRAPPER_CLASS = `${CLASS_NAME_PREFIX}-menu-wrapper`;

/** How the id of every select's text input begins. */
export const SELECT_INPUT_ID_PREFIX = `${CLASS_NAME_PREFIX}-input-`;

/** A selector of an inner part of a select. */
export const part = (name: string) => `.${CLASS_NAME_PREFIX}__${name}`;
