/*
 * Follows one person's job table through picks, feeds, a share that ends and returns, and a change
 * of tab. The owner shares three profiles on a test server, and the second person's root shows
 * them. After the steps, look compares the active profile with the message shown since the look
 * before, so the steps build on each other and cannot be reordered.
 */
import { expect, test } from "vitest";
import type { SharePermissionFlag } from "#lib/records/profiles";
import { joinGroup, shareProfile } from "../../../../server/testing";
import { switchTabWithFly } from "../../navigation/switchView";
import { activeProfileId, selectProfiles } from "../../profiles/profiles";
import { openRoot, until } from "../../testing";
import { toast } from "../../toast";
import { openJobInKestrova } from "../actions/opening";
import { jobsInputs } from "../forJobs";

const { feeds, profiles } = jobsInputs;

test("the table stays with its candidate until another is picked, and says when it has to turn", async () => {
  const root = await openRoot();
  const [ann, bo] = [await root.signUp("Ann Lee"), await root.signUp("Bo Park")];
  await joinGroup(ann, bo);
  await ann.ask(`PATCH /api/groups/${ann.orgId}/members/${bo.clientId}`, { role: "profile_manager" });
  const share = (id: string, ...flags: SharePermissionFlag[]) => shareProfile(ann, id, bo, ...flags);
  for (const [id, fullName] of Object.entries({ p1: "Ana Ruiz", p2: "Theo Almeida", p3: "" })) {
    await ann.ask(`PUT /api/workspace/profiles/${id}`, { profile: { name: "Backend 2025", fullName } });
    await share(id, "canView", "canApply");
  }
  // Asked for only after the joining and the new role, so that signIn gets the groups as they then
  // stand.
  const { groups } = await bo.ask("GET /api/groups/mine");
  root.signIn(bo, { groups });
  await root.enter();
  switchTabWithFly("jobs");

  /** Whom the table is for, and what was said since the last look. */
  const look = () => {
    const said = toast.get()?.message;
    // Emptied so that the next look reports only what came later; undefined then means that
    // nothing was said.
    toast.set(null);
    return [activeProfileId.get(), said];
  };
  const saveFeed = (name: string) => feeds.saveFeed(name, feeds.get().currentSnapshot);
  const applyFeed = (wanted: string) =>
    feeds.applyFeed(feeds.get().feeds.find(({ name }) => name === wanted)!.id);

  profiles.setSelectedProfileIds(["p3"]);
  saveFeed("third");
  profiles.setSelectedProfileIds(["p2"]);
  // Another selectedProfileId does not turn the table while p2 is picked, and neither does
  // resetting the feed.
  selectProfiles({ selectedProfileId: "p1" });
  feeds.resetFeed();
  expect(look()).toEqual(["p2", undefined]);
  applyFeed("third");
  expect(look()).toEqual(["p3", "The jobs table now shows Backend 2025."]);

  // Without canApply, p3 drops out and p1, selected above, takes its place. The change arrives on
  // its own, hence the wait.
  await share("p3", "canView");
  await until(activeProfileId, (id) => id !== "p3");
  expect(look()).toEqual(["p1", "The jobs table now shows Backend 2025 (Ana Ruiz)."]);
  // It is not offered any more.
  applyFeed("third");
  await openJobInKestrova("gone", "p3");
  expect(look()).toEqual(["p1", "Could not find that job in Kestrova."]);
  // The notice about p1 also made p1 the pick, so p3 does not take the table back when it returns.
  await share("p3", "canView", "canApply");
  await until(profiles, (state) =>
    state.profiles.some((one) => one.id === "p3" && one.sharePermissions?.canApply),
  );
  expect(look()).toEqual(["p1", undefined]);

  // Elsewhere nobody is told of it before they come back.
  switchTabWithFly("interviews");
  selectProfiles({ selectedProfileIds: ["p2"] });
  expect(look()).toEqual(["p2", undefined]);
  // Back in sight, p2 differs from p1, the last one seen here, and only now is the message due.
  switchTabWithFly("jobs");
  expect(look()).toEqual(["p2", "The jobs table now shows Backend 2025 (Theo Almeida)."]);
});
