/** Switches for parts of the library that are not offered. */

/** Whether references get a link to the list of their own references. */
export const getPaperReferences = () => false;

export const mobileView = () => false;
