/*
 * Lays out the team chat: a header, the sidebar, and a main area that follows what the sidebar
 * selects. One page object is made on mounting and handed down through a context; the parts below
 * read its stores and call its methods instead of passing props along. The main area shows an
 * inbox or the directory if one is chosen, else the selected channel with its thread panel, else a
 * notice that tells why there is no channel.
 */
import { MessagesSquare, Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { Button, EmptyState, ErrorState, PageHeader, Spinner, useStore } from "#kit";
import { ChannelPane } from "./channel/ChannelPane";
import { ChatThreadPanel } from "./channel/ChatThreadPanel";
import { CreateChannelDialog } from "./channel/CreateChannelDialog";
import type { TeamChatInputs } from "./chatInputs";
import { ChatPageContext, createChatPage, useChatPage } from "./page/chatPage";
import { ChatSidebar } from "./sidebar/ChatSidebar";
import { ChatPeopleDirectory } from "./views/ChatPeopleDirectory";
import { ChatDraftsInbox, ChatThreadsInbox } from "./views/inboxes";
import "./chat.css";

const SIDE_VIEWS = { threads: ChatThreadsInbox, drafts: ChatDraftsInbox, directories: ChatPeopleDirectory };

/** For one workspace: another one needs another `key`. */
export function TeamChatPage({ inputs }: { inputs: TeamChatInputs }) {
  // The function runs on the first render only, so `inputs` that change later are not read: hence
  // the need for another `key`.
  const [page] = useState(() => createChatPage(inputs));
  // With no dependencies it runs once after mounting; a function that it returns is called by
  // React on leaving.
  useEffect(page.follow, []);
  const { workspaceName } = useStore(page.group);
  const { canCreate } = useStore(page.rights);
  return (
    <ChatPageContext value={page}>
      <PageHeader
        icon={<MessagesSquare />}
        title="Team chat"
        subtitle={`Channels and direct messages for ${workspaceName || "your organization"}`}
      >
        {canCreate && (
          <Button icon={<Plus />} onClick={page.openCreateDialog}>
            New channel
          </Button>
        )}
      </PageHeader>
      <div className="flex min-h-140 flex-1 border-line border-t max-[640px]:flex-col">
        <ChatSidebar />
        <MainArea />
      </div>
      <CreateChannelDialog />
    </ChatPageContext>
  );
}

function MainArea() {
  const page = useChatPage();
  const sidebarView = useStore(page.view, (view) => view.sidebarView);
  // The pane is keyed by the channel's id: another channel mounts a new pane, and local state of
  // the former one is not carried over.
  const channel = useStore(page.selectedChannel);
  // A side view goes before the channel, which stays selected meanwhile and is shown again once
  // the sidebar is back on "channels".
  const SideView = sidebarView === "channels" ? undefined : SIDE_VIEWS[sidebarView];
  return (
    // The inbox's button stands in the window's corner: the last pane keeps its composer clear of it.
    <div className="relative flex min-h-0 min-w-0 flex-1 [--beside-composer:20px] *:last:[--beside-composer:72px]">
      <div className="flex min-w-0 flex-1 flex-col">
        {SideView ? (
          <SideView />
        ) : channel ? (
          <ChannelPane key={channel.id} channel={channel} />
        ) : (
          <NoChannel />
        )}
      </div>
      {!SideView && channel && <ChatThreadPanel channel={channel} />}
    </div>
  );
}

/**
 * The order matters: while channels load, neither an earlier error nor the text about having none
 * is shown.
 */
function NoChannel() {
  const page = useChatPage();
  const { isLoading, error } = useStore(page.view);
  const hasChannels = useStore(page.directory, ({ channels }) => channels.length > 0);
  if (isLoading) {
    return (
      <p role="status" className="m-auto flex items-center gap-2 text-muted">
        <Spinner /> Loading channels…
      </p>
    );
  }
  if (error) return <ErrorState title={error} onRetry={page.loadTeamChat} className="m-auto" />;
  return (
    <EmptyState
      icon={<MessagesSquare />}
      title={
        hasChannels
          ? "Select or create a channel to start chatting."
          : "No channels yet. Create one to start chatting."
      }
      className="m-auto"
    />
  );
}
