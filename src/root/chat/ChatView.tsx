/*
 * Feeds the chat page from the app's stores and renders nothing while there is no chat sync. The
 * key joins server, client and organisation, so a change of any of them mounts a fresh page
 * instead of carrying state over.
 */
import { useStore } from "#kit";
import { derive } from "#lib/store";
import { TeamChatPage } from "../../chat/TeamChatPage";
import { sendEdit } from "../edits";
import { askPerson } from "../question";
import { sessionGroup } from "../session/session";
import { chatSync, writtenInChat } from "./chat";

const group = derive([sessionGroup], (current) => ({
  orgRole: current?.role ?? "",
  managerClientId: current?.managerClientId ?? "",
  workspaceName: current?.name ?? "",
}));

export function ChatView() {
  const sync = useStore(chatSync);
  const inputs = sync && { sync, written: writtenInChat, group, askPerson, sendEdit };
  return inputs && <TeamChatPage key={`${sync.serverUrl} ${sync.clientId} ${sync.orgId}`} inputs={inputs} />;
}
