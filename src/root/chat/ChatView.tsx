import { TeamChatPage } from "../../chat/TeamChatPage";
import { useStore } from "../../kit";
import { derive } from "../../lib/store";
import { askPerson } from "../question";
import { sessionGroup } from "../session/session";
import { chatSync } from "./chat";

const group = derive([sessionGroup], (current) => ({
  orgRole: current?.role ?? "",
  managerClientId: current?.managerClientId ?? "",
  workspaceName: current?.name ?? "",
}));

export function ChatView() {
  const sync = useStore(chatSync);
  return sync && <TeamChatPage key={`${sync.clientId} ${sync.orgId}`} inputs={{ sync, group, askPerson }} />;
}
