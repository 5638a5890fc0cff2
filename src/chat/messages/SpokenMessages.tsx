import { useEffect, useState } from "react";
import { pinPreviewText } from "#lib/chat/previews";
import { chatDisplayName } from "#lib/people/displayNames";
import { useChatPage } from "../page/chatPage";
import { authorOf } from "../people";

/** Tells a screen reader what others write while the list is open, and nothing of what is loaded into it. */
export function SpokenMessages({ threadParentId }: { threadParentId: string | undefined }) {
  const { subscribeApplied, memberProfileLookup, clientId } = useChatPage();
  const [spoken, setSpoken] = useState({ id: "", text: "" });
  useEffect(
    () =>
      subscribeApplied((change) => {
        if (change.op !== "chat.message") return;
        const { message } = change;
        const { authorClientId } = message;
        if (authorClientId === clientId || message.threadParentId !== threadParentId) return;
        const author = authorOf(message, memberProfileLookup.get().get(authorClientId));
        setSpoken({ id: message.id, text: `${chatDisplayName(author)}: ${pinPreviewText(message)}` });
      }),
    [subscribeApplied, memberProfileLookup, clientId, threadParentId],
  );
  return (
    <p role="status" className="sr-only">
      {/* Another element each time: the same words again are news, too. */}
      <span key={spoken.id}>{spoken.text}</span>
    </p>
  );
}
