import { Alert, useStore } from "#kit";
import { useProjectsPage } from "../page/projectsPage";

/** Above the dialogs of the rest of the window. */
export const PROJECT_DIALOG_LAYER = "z-[130]";

/** The page's own error line lies behind a dialog. */
export function DialogError() {
  const error = useStore(useProjectsPage().status, (status) => status.error);
  return error && <Alert>{error}</Alert>;
}
