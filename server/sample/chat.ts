/*
 * Fills a workspace with sample team talk. CHANNELS holds the channels as plain data, with people
 * under short names and times as minutes before now, and addChat turns them into stored records.
 * For every line it posts the message first, then adds reactions, the pin and the read marks, and
 * last the replies, which need the id of their parent. The organisation's members have to be
 * stored before it runs, because the read marks are set for the people that list returns.
 */
import { createId } from "#lib/ids";
import type { Server } from "../frame/server";
import type { StoredFile } from "../frame/store";
import type { StoredChannel, StoredMessage } from "../resources/chat/chatTables";
import { withReactionToggled } from "../resources/chat/messages";
import { postMessage } from "../resources/chat/posting";
import { markRead } from "../resources/chat/unread";
import { drawLogo } from "./logos";
import { textPdf } from "./pdf";

const MINUTE_MS = 60_000;
/**
 * Counted in minutes, unlike MINUTE_MS, because the lines give their age in minutes: DAY is 1440,
 * so DAY + 20 is 1460 minutes ago.
 */
const HOUR = 60;
const DAY = 24 * HOUR;
/** What is newer the owner has not read yet. */
const UNREAD_MINUTES = 45;

interface More {
  /** Who has reacted with what. */
  reactions?: Record<string, string[]>;
  /**
   * Replies go through the same steps as top lines, so they may carry reactions, a pin or a file
   * too. Their age counts from now, not from the parent.
   */
  replies?: Line[];
  isPinned?: true;
  /**
   * A function, so that the file is made when its line is posted and not when the module loads.
   */
  file?: () => StoredFile;
}
type Line = [minutesAgo: number, author: string, body: string, more?: More];

interface SampleChannel extends Pick<StoredChannel, "kind" | "name" | "description"> {
  /**
   * Short names that idOf has to know. The global channels leave the list empty.
   */
  members: string[];
  /**
   * Oldest first, since addChat posts in this order and gives the channel the time of the last
   * message it posted.
   */
  lines: Line[];
}

const checklist = () =>
  textPdf("Resume checklist.pdf", [
    { text: "Before a resume goes out", size: 26, isBold: true },
    { text: "1. The title matches the posting.", size: 18 },
    { text: "2. Every bullet has a result.", size: 18 },
    { text: "3. The ATS score is 80 or more.", size: 18 },
  ]);

const CHANNELS: SampleChannel[] = [
  {
    kind: "global",
    name: "general",
    description: "News, wins and questions for the whole team",
    members: [],
    lines: [
      [
        2 * DAY,
        "mara",
        "Our goals for this month:\n1. 40 applications a week\n2. No resume under an ATS score of 80\n3. Interview notes on the same day",
        { isPinned: true, reactions: { "👍": ["theo", "priya", "sam"] } },
      ],
      [DAY + 20, "jonas", "Twelve new platform roles are in the table, most of them remote in Europe."],
      [
        DAY + 18,
        "jonas",
        "Three close on Friday. I tagged them `Priority`.",
        { reactions: { "👀": ["lucia", "mara"] } },
      ],
      [
        3 * HOUR,
        "priya",
        "The payments team wants a final round on Tuesday 🎉",
        {
          reactions: { "🎉": ["mara", "theo", "jonas", "lucia"], "🚀": ["sam"] },
          replies: [
            [170, "theo", "Great news. Is it system design again?"],
            [160, "priya", "Yes, 60 minutes, and then half an hour with the hiring manager."],
            [40, "sam", "I put the questions of the first two rounds into the project."],
          ],
        },
      ],
      [
        25,
        "lucia",
        "@mara.lindqvist the morning's applications are out. Two portals asked for a salary range:\n> What are your expectations for this role?\nI gave the middle of the posted range.",
      ],
      [
        4,
        "theo",
        "Good call. Let's keep it that way unless the candidate says otherwise.",
        { reactions: { "✅": ["lucia"] } },
      ],
    ],
  },
  {
    kind: "global",
    name: "resume-reviews",
    description: "A second pair of eyes before anything goes out",
    members: [],
    lines: [
      [DAY + 90, "mara", "This is what I check before I approve one.", { file: checklist, isPinned: true }],
      [
        5 * HOUR,
        "sam",
        "Is this the company's new logo? The table still shows the old one.",
        { file: () => drawLogo("logo.png", 4) },
      ],
      [
        30,
        "theo",
        "@mara.lindqvist which reads better?\n- *Led* the move of 40 services to Kubernetes\n- *Cut* deploy time from 45 to 6 minutes",
      ],
    ],
  },
  {
    kind: "global",
    name: "job-leads",
    description: "Postings that are worth a look",
    members: [],
    lines: [
      [
        6 * HOUR,
        "jonas",
        'The search that finds the most for us:\n```\n("staff engineer" OR "platform") remote -contract\n```',
      ],
      [
        35,
        "jonas",
        "A staff role with visa support: [the posting](https://example.com/careers/staff-engineer)",
      ],
    ],
  },
  {
    kind: "restricted",
    name: "offers",
    description: "Numbers and negotiations",
    members: ["mara", "theo", "priya"],
    lines: [
      [DAY, "priya", "The written offer came: base as discussed, but no signing bonus."],
      [DAY - 12, "mara", "Ask for it once, in writing. They have moved on that before."],
    ],
  },
  {
    kind: "restricted",
    name: "portal-help",
    description: "Forms that fight back",
    members: ["theo", "lucia", "sam"],
    lines: [[2 * DAY, "sam", "If a portal drops the PDF, try the DOCX. It reads that one every time."]],
  },
  {
    kind: "dm",
    name: "",
    description: "",
    members: ["mara", "theo"],
    lines: [
      [4 * HOUR, "mara", "Can you take the backend profile while I am away next week?"],
      [
        4 * HOUR - 6,
        "theo",
        "Sure. Share it with me and I will keep the applications going.",
        { reactions: { "🙏": ["mara"] } },
      ],
    ],
  },
];

/** The last days' talk of the team, written the way the server would have. */
export function addChat(server: Server, orgId: string, idOf: (name: string) => string): void {
  const { data, now } = server;
  const team = data.members.list({ orgId });
  // Splits off members and lines, so that only kind, name and description are spread into the
  // stored channel.
  for (const { members, lines, ...fields } of CHANNELS) {
    let channel: StoredChannel = {
      ...fields,
      orgId,
      id: createId(),
      memberIds: members.map(idOf),
      updatedAt: 0,
    };

    const post = ([minutesAgo, author, body, more = {}]: Line, threadParentId = "") => {
      const time = now() - minutesAgo * MINUTE_MS;
      // A copy of the server with its own clock, fixed at the moment of the line. It shares the
      // data but leaves the original's now alone, so the next line still counts from the present.
      const then = { ...server, now: () => time };
      const files = more.file ? [more.file()] : [];
      let message: StoredMessage = postMessage(then, channel, {
        authorClientId: idOf(author),
        body,
        threadParentId,
        files,
        idempotencyKey: "",
      });
      // Replies run before the next top line. In the thread above, the last reply is 40 minutes
      // old and the line after it 25, so updatedAt moves forward; a reply newer than the following
      // line would make it step back.
      channel = { ...channel, updatedAt: message.createdAt };
      for (const [emoji, people] of Object.entries(more.reactions ?? {})) {
        // Each reaction builds on the message the last put returned. Starting again from the
        // posted message would drop the earlier ones.
        for (const person of people)
          message = data.chatMessages.put(withReactionToggled(message, emoji, idOf(person)));
      }
      if (more.isPinned) {
        data.chatPins.put({
          channelId: channel.id,
          messageId: message.id,
          pinnedByClientId: idOf(author),
          pinnedAt: time,
        });
      }
      for (const { clientId } of team) {
        // Everyone else in the team gets a read mark for every message, the owner only for those
        // older than 45 minutes. Messages of 40, 25 and 4 minutes ago get none, and one of exactly
        // 45 would not either.
        if (minutesAgo > UNREAD_MINUTES || clientId !== idOf("mara")) markRead(then, channel, clientId, "");
      }
      for (const reply of more.replies ?? []) post(reply, message.id);
    };
    for (const line of lines) post(line);
  }
}
