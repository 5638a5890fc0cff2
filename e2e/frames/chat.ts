/*
 * Signs in over HTTP, fills a new channel with 80 messages, then opens it in the page and measures
 * there. The messages go straight to the server, so in the last measurement the page pays for
 * showing a message and not for writing it.
 */
import { openConversation } from "../chat";
import { openView, see } from "../user";
import type { Bench } from "./measure";

/** In a channel that shows a full page of messages. */
export async function measureChat({ page, measure, serverAddress, sampleOwner }: Bench): Promise<void> {
  // The login is sent with an empty token, and what it returns signs the later calls.
  const post = async (path: string, body: object, token = "") => {
    const reply = await fetch(`${serverAddress}/api/${path}`, {
      method: "POST",
      headers: { "Content-Type": "application/json", Authorization: `Bearer ${token}` },
      body: JSON.stringify(body),
    });
    return reply.json();
  };
  const { token } = await post("auth/login", {
    email: "theo.almeida@example.com",
    password: sampleOwner.password,
  });
  const { data } = await post("chat/channels", { name: "busy", visibility: "global" }, token);
  const say = (body: string) => post(`chat/channels/${data.channel.id}/messages`, { body }, token);
  for (let number = 1; number <= 80; number++)
    await say(`Posting ${number} is **worth a look**, and remote in Europe.`);

  await openView(page, "Chat");
  await openConversation(page, "busy");
  await see(page, "Posting 80");
  // Waits until no notification is listed, so that their drawing does not fall into the first
  // rounds.
  await page.waitForSelector('[aria-label="Activity notifications"] li', { hidden: true });
  await page.focus("textarea");
  await measure("nothing: so much of each is the measuring itself", async () => {});
  await measure("a key in the composer", () => page.keyboard.press("a"));
  await measure("a message that arrives", (round) => say(`And one more, number ${round}.`));
}
