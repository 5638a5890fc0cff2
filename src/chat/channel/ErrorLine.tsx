/*
 * Shows the page's current error as an alert, and nothing while there is none.
 */
import { Alert, classNames, useStore } from "#kit";
import { useChatPage } from "../page/chatPage";

export function ErrorLine({ className }: { className?: string }) {
  const error = useStore(useChatPage().view, (view) => view.error);
  return error && <Alert className={classNames("mx-5 mt-2 shrink-0", className)}>{error}</Alert>;
}
