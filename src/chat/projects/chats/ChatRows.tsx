import { Pencil, Trash2 } from "lucide-react";
import { formatDateInZone } from "#client/time/zones";
import {
  Button,
  Clipped,
  classNames,
  IconButton,
  SkeletonText,
  TextInput,
  useAppTimeZone,
  useStore,
} from "#kit";
import { PROJECT_MAX_TITLE_CHARS } from "#lib/projects";
import type { Project, ProjectChatSession } from "#lib/records/projects";
import { firstText, ownEntry } from "#lib/values";
import { projectMessagePreview } from "../model/labels";
import { useProjectsPage } from "../page/projectsPage";

const LISTS = {
  side: { empty: "No chats yet", emptyLook: "px-2.5 py-1.5 text-xs", row: "px-2.5 py-1.5" },
  portal: {
    empty: "No chats yet in this project. Start one above.",
    emptyLook: "py-6 text-center",
    row: "px-3.5 py-3",
  },
};

interface ListProps {
  project: Project;
  list: keyof typeof LISTS;
}

export function ChatRows({ project, list }: ListProps) {
  const chats = useStore(useProjectsPage().known, (known) => ownEntry(known.sessionsByProjectId, project.id));
  const { empty, emptyLook } = LISTS[list];
  if (!chats) return <SkeletonText lines={2} className="p-2.5" />;
  if (chats.length === 0) return <p className={classNames("text-faint", emptyLook)}>{empty}</p>;
  return (
    <ul aria-label={list === "side" ? `Chats in ${project.name}` : "Chats"} className="space-y-0.5">
      {chats.map((chat) => (
        <ChatRow key={chat.id} project={project} list={list} chat={chat} />
      ))}
    </ul>
  );
}

function ChatRow({ project, list, chat }: ListProps & { chat: ProjectChatSession }) {
  const { chats, place, navigation } = useProjectsPage();
  const { timeZone } = useAppTimeZone();
  const isOpen = useStore(place, ({ chatId, view }) => view === "chats" && chatId === chat.id);
  const preview = useStore(chats.threads, (threads) =>
    projectMessagePreview(ownEntry(threads, chat.id)?.at(-1)),
  );
  const typed = useStore(chats.retitling, (field) =>
    field?.chatId === chat.id && field.list === list ? field.text : null,
  );
  const title = firstText(chat.title, "Chat");

  if (typed !== null) {
    return (
      <li>
        <form
          className="flex flex-wrap justify-end gap-1.5 p-1"
          onSubmit={(event) => {
            event.preventDefault();
            void chats.saveTitle(project.id);
          }}
        >
          <TextInput
            autoFocus
            aria-label="Chat title"
            value={typed}
            maxLength={PROJECT_MAX_TITLE_CHARS}
            onFocus={(event) => event.target.select()}
            onChange={(event) => {
              const text = event.target.value;
              chats.retitling.set((field) => field && { ...field, text });
            }}
            onKeyDown={(event) => event.key === "Escape" && chats.retitling.set(null)}
            className="min-w-0 flex-1 basis-44"
          />
          <Button kind="primary" type="submit">
            Save
          </Button>
          <Button kind="quiet" onClick={() => chats.retitling.set(null)}>
            Cancel
          </Button>
        </form>
      </li>
    );
  }
  return (
    <li className={classNames("group/chat relative rounded-m hover:bg-surface", isOpen && "bg-surface")}>
      <button
        type="button"
        aria-current={isOpen || undefined}
        onClick={() => navigation.openChat(project.id, chat.id)}
        className={classNames("block w-full rounded-m text-left -outline-offset-2", LISTS[list].row)}
      >
        <Clipped className={classNames("font-[520]", isOpen && "text-accent-strong")}>{title}</Clipped>
        <span className="flex gap-2 text-faint text-xs">
          <span className="flex-1 truncate">{firstText(preview, chat.title, "New conversation")}</span>
          <span className="tabular-nums">{formatDateInZone(chat.updatedAt, timeZone)}</span>
        </span>
      </button>
      <div className="absolute inset-y-0 right-0 flex items-center rounded-m bg-surface pr-1.5 pl-6 opacity-0 group-hover/chat:opacity-100 has-focus-visible:opacity-100">
        <IconButton
          size="s"
          label="Rename chat"
          aria-description={title}
          icon={<Pencil className="size-4!" />}
          onClick={() => chats.retitling.set({ chatId: chat.id, list, before: chat.title, text: title })}
        />
        <IconButton
          size="s"
          label="Delete chat"
          aria-description={title}
          icon={<Trash2 className="size-4!" />}
          removesRow
          onClick={() => chats.deleteChat(project.id, chat.id)}
        />
      </div>
    </li>
  );
}
