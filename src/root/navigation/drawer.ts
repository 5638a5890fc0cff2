import { workspaceStore } from "../stores";

/** The drawer with the account and its settings. After a session that ended it does not meet the next sign-in. */
export const accountDrawer = workspaceStore(() => ({ isOpen: false }));

export const openAccountDrawer = () => accountDrawer.set({ isOpen: true });
export const closeAccountDrawer = () => accountDrawer.set({ isOpen: false });
