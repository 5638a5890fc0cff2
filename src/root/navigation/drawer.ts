import { windowStore } from "../stores";

/** The drawer with the account and its settings. */
export const accountDrawer = windowStore(() => ({ isOpen: false }));

export const openAccountDrawer = () => accountDrawer.set({ isOpen: true });
export const closeAccountDrawer = () => accountDrawer.set({ isOpen: false });
