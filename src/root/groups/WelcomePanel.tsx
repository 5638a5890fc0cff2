/*
 * Greets the person with the brand mark, the version number read from package.json and a short
 * list of tips on getting into a group. It takes no props and keeps no state.
 */
import { LogIn, Send, Telescope } from "lucide-react";
import { BrandMark } from "#kit";
import packageInfo from "../../../package.json";

/**
 * The const assertion keeps each entry a pair of icon and text, so that destructuring gives a
 * component and a string; as a plain array both would have the mixed type. The text is also the
 * list key, so no two tips may be worded the same.
 */
const TIPS = [
  [LogIn, "If you are already a member, you can jump directly into the workspace."],
  [Send, "For other organizations, send a join request from the details panel."],
  [Telescope, "Use this portal to discover groups, managers, members, and reputation."],
] as const;

/** Beside the groups while none is chosen. */
export function WelcomePanel() {
  return (
    <div className="m-auto flex max-w-120 flex-col items-center px-8 py-12 text-center">
      <BrandMark />
      <h2 className="mt-5 font-semibold font-title text-xl leading-tight">Kestrova portal</h2>
      <p className="mt-1 text-faint text-xs tabular-nums">Version v{packageInfo.version}</p>
      <p className="mt-4 text-balance text-muted">
        Select an organization from the left to open its detailed profile and workspace actions.
      </p>
      <ul className="mt-7 flex flex-col gap-4 text-left">
        {TIPS.map(([Icon, text]) => (
          <li key={text} className="flex items-start gap-3 text-muted">
            <Icon className="mt-0.5 text-accent-strong" />
            {text}
          </li>
        ))}
      </ul>
    </div>
  );
}
