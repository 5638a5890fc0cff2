import { stripTranscriptionPromptEcho } from "#lib/captionStrategy";
import { singleSpaced } from "#lib/values";

export { isTranscriptionPromptEcho } from "#lib/captionStrategy";

export const normalizeCaptionWhitespace = singleSpaced;

/** Whole lines are cleaned again: an instruction can be spread over several tokens. */
export function cleanCaptionPromptEcho(text: string): string {
  return normalizeCaptionWhitespace(stripTranscriptionPromptEcho(text));
}

/**
 * No blank before a mark, and one after it where a word follows. What is written without one stays so: 3.5, 10:30,
 * 1,000, node.js, .NET, U.S., https://…, and the marks of "really?!" or "well...".
 */
export function tidyCaptionPunctuation(text: string): string {
  return normalizeCaptionWhitespace(text)
    .replace(/ (?=[,;:!?]|\.(?![\p{Ll}\d]|\p{Lu}{2}))/gu, "")
    .replace(
      /[;!?](?=[\p{L}\d])|[,:](?=\p{L})|(?<!\d)[,:](?=\d)|(?<=\S)\.(?=\p{Lu}\p{Ll}|I\b(?!\.))/gu,
      "$& ",
    );
}
