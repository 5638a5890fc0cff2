import { personStore } from "../stores";

/** The drawer with the account and its settings. */
export const accountDrawer = personStore(() => ({ isOpen: false }));

export const openAccountDrawer = () => accountDrawer.set({ isOpen: true });
export const closeAccountDrawer = () => accountDrawer.set({ isOpen: false });
