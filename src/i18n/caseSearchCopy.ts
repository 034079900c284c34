/** Over an empty tab, when others have what is searched for. */
export const foundInTabs = (tabs: readonly string[]) => `Found in ${tabs.join(', ')}`;
