/*
 * Builds the chat's page out of its parts and hands it to the components through a context. The
 * parts share one page state, and some also take parts made before them, such as the selection,
 * which needs the conversation and browsing. Their stores and actions are merged into one flat
 * object, with a few lists of people derived on top. Creating the page is not enough: follow
 * starts the parts' subscriptions, and what it returns has to be called when the page goes.
 */
import { createContext, use } from "react";
import { truncatePreview } from "#lib/chat/previews";
import type { MentionCandidate } from "#lib/records/chat";
import { derive, together } from "#lib/store";
import type { TeamChatInputs } from "../chatInputs";
import type { ChatDraft } from "../device/drafts";
import { hasOwnMembers, resolveComposerMentionCandidates } from "../people";
import { createBrowsing } from "./browsing";
import { createChannelActions } from "./channelActions";
import { createPageState } from "./chatPageState";
import { createConversation } from "./conversation";
import { createMembers } from "./members";
import { createMessageActions } from "./messageActions";
import { createReading } from "./reading";
import { CONVERSATION_GONE, createSelection } from "./selection";
import { createSending } from "./sending";
import { createThreadInbox } from "./threadInbox";

/**
 * The longest piece of a draft that the question in openDraft quotes.
 */
const LOST_DRAFT_CHARS = 600;

export type ChatPage = ReturnType<typeof createChatPage>;

/** The state of the chat's page and all that can be done there. */
export function createChatPage(inputs: TeamChatInputs) {
  // Made once and given to all parts: a second one would have its own selection and error line,
  // which the others would not see.
  const state = createPageState(inputs);
  const conversation = createConversation(state);
  const reading = createReading(state, conversation);
  const members = createMembers(state);
  const browsing = createBrowsing(state, conversation);
  const selection = createSelection(state, conversation, browsing);
  const sending = createSending(state, conversation);
  const threads = createThreadInbox(state);

  const { clientId, orgId, directory } = inputs.sync;
  const { selectedChannel } = state;
  const { channelMembers } = members;
  const mentionCandidates = derive([directory], (known) => known.mentionCandidates);

  // Of equal names the later one wins. Several parts bring a follow of their own, and the one at
  // the end replaces them, so it must stay below the spreads and call each part's by name.
  return {
    ...state,
    ...conversation,
    ...reading,
    ...members,
    ...browsing,
    ...selection,
    ...sending,
    ...threads,
    ...createMessageActions(state, conversation),
    ...createChannelActions(state, members, selection),
    clientId,
    orgId,
    directory,
    async openDraft({ channelId, body }: ChatDraft): Promise<void> {
      // Looked up at the moment of the click, as the channel may have gone since the draft was
      // written.
      if (directory.get().channels.some(({ id }) => id === channelId)) {
        selection.selectChatChannel(channelId);
        return;
      }
      // With the channel gone there is nowhere to open the draft, so its text is shown in the
      // question itself, where it can still be read before it is deleted.
      const isDone = await state.askPerson({
        title: CONVERSATION_GONE,
        text: `All that is left is your draft: “${truncatePreview(body, LOST_DRAFT_CHARS)}”`,
        confirmLabel: "Delete draft",
        danger: true,
      });
      // Whoever declines keeps the draft and can open it again.
      if (isDone) sending.removeDraft(channelId);
    },
    /** Everybody in the group. */
    mentionCandidates,
    memberProfileLookup: derive(
      [mentionCandidates, channelMembers],
      (everybody, members): ReadonlyMap<string, MentionCandidate> =>
        new Map([...everybody, ...members].map((person) => [person.clientId, person])),
    ),
    channelPeople: derive(
      [selectedChannel, channelMembers, mentionCandidates],
      (channel, members, everybody) =>
        hasOwnMembers(channel) ? members : everybody.filter((person) => person.clientId),
    ),
    composerMentionCandidates: derive(
      [selectedChannel, channelMembers, mentionCandidates],
      (channel, members, everybody) =>
        resolveComposerMentionCandidates(channel, clientId, members, everybody),
    ),
    /** Returns what ends it. The selection comes last: the others must be listening when it opens the first channel. */
    follow: () =>
      together(
        conversation.follow(),
        reading.follow(),
        members.follow(),
        browsing.follow(),
        sending.follow(),
        threads.follow(),
        selection.follow(),
      ),
  };
}

/**
 * Null stands for "no page above", which useChatPage turns into an error.
 */
export const ChatPageContext = createContext<ChatPage | null>(null);

export function useChatPage(): ChatPage {
  const page = use(ChatPageContext);
  // Fails at once where the provider is absent, so callers get a page that is never null and need
  // no check.
  if (!page) throw new Error("This belongs inside the chat's page.");
  return page;
}
