/** How much the kit enlarges type by itself: not at all, since Android follows the person's font size. */
export const useTypeScale = () => 1;
