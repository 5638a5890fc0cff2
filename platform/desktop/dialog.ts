/*
 * Puts questions to a person in a small browser window and returns the answers in the shape of
 * Electron's dialogs. The public methods all go through ask, which records the question and then
 * takes the first source that applies: an answer prepared ahead, dismissal when headless, or a
 * real window. The order of the buttons carries meaning throughout: index 0 is the default and the
 * last one stands for dismissal. File dialogs are a text field for a path, not a file browser.
 */
import { homedir } from "node:os";
import { resolve } from "node:path";
import type { Dialog, MessageBoxOptions, OpenDialogOptions, SaveDialogOptions } from "electron";
import { isHeadless } from "../browser/chromium";
import { BrowserWindow } from "../windows/browserWindow";

/** What a dialog asks, and the text in its field when it has one. */
export interface Question {
  title: string;
  message: string;
  detail?: string;
  buttons: string[];
  /**
   * Undefined draws no field; an empty string still draws an empty one.
   */
  path?: string;
}

/** The button's place; for a field also its text. */
export interface Answer {
  /**
   * Counts from 0 in the question's buttons.
   */
  button: number;
  path?: string;
}

export const askedQuestions: Question[] = [];
/** Answers that tests give ahead. */
export const preparedAnswers: Answer[] = [];

/**
 * Turns "<" into "&#60;", for instance. This covers element text and double-quoted attributes, so
 * a value must not go into a single-quoted one.
 */
const escapeText = (text: string) => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

/**
 * The value carries the index back through the form's submitter. Enter in the path field submits
 * with the first button in the document, so index 0 has to be the confirming one.
 */
const drawButton = (label: string, index: number) =>
  `<button value="${index}"${index === 0 ? " autofocus" : ""}>${escapeText(label)}</button>`;

const page = ({ title, message, detail = "", buttons, path }: Question) => `<!doctype html>
<meta charset="utf-8"><title>${escapeText(title)}</title>
<style>
  :root { color-scheme: light dark; font: 14px system-ui, sans-serif; background: Canvas; color: CanvasText; }
  body { margin: 24px; } form { display: grid; gap: 12px; } p:empty { display: none; }
  h1 { font-size: 16px; margin: 0; } p { margin: 0; white-space: pre-wrap; }
  input { font: inherit; padding: 8px; }
  footer { display: flex; flex-direction: row-reverse; gap: 8px; }
  button { font: inherit; padding: 8px 16px; }
</style>
<form>
  <h1>${escapeText(message)}</h1><p>${escapeText(detail)}</p>
  ${path === undefined ? "" : `<p><input name="path" aria-label="Path" value="${escapeText(path)}" style="width: 100%; box-sizing: border-box" autofocus></p>`}
  <footer>${buttons.map(drawButton).join("")}</footer>
</form>`;

/**
 * Runs inside the page. Escape clicks the last button and so takes the same way as a real click;
 * preventDefault keeps the submit from navigating away before the answer is delivered.
 */
const waitForAnswer = `new Promise((resolve) => {
  const form = document.forms[0];
  const buttons = form.querySelectorAll("button");
  onkeydown = ({ key }) => key === "Escape" && buttons[buttons.length - 1].click();
  form.onsubmit = (event) => {
    event.preventDefault();
    resolve({ button: Number(event.submitter.value), path: form.path?.value });
  };
})`;

/** Asks in a small window. Closing it counts as the last button, and so does a desk at which nobody sits. */
async function ask(question: Question): Promise<Answer> {
  askedQuestions.push(question);
  // Each question uses up one prepared answer, in the order given, even when headless.
  const prepared = preparedAnswers.shift();
  if (prepared) return prepared;
  // With "Save", "Discard" and "Cancel" this is button 2.
  const dismissed = { button: question.buttons.length - 1 };
  if (isHeadless) {
    console.log(`[dialog] ${question.message} (${question.buttons.at(-1)})`);
    return dismissed;
  }
  const window = new BrowserWindow({ width: 480, height: 180, alwaysOnTop: true });
  try {
    await window.loadURL(`data:text/html;charset=utf-8,${encodeURIComponent(page(question))}`);
    // A page whose window is closed cannot answer any more, so the race needs this second way to
    // end.
    const closed = new Promise<Answer>((resolve) => window.once("closed", () => resolve(dismissed)));
    return await Promise.race([window.webContents.executeJavaScript(waitForAnswer), closed]);
  } catch {
    return dismissed;
  } finally {
    // After an answer the window is still open; after the person closed it, it is already gone.
    if (!window.isDestroyed()) window.close();
  }
}

async function askForPath(options: OpenDialogOptions, button: string): Promise<string | null> {
  const { title = "", defaultPath = "", buttonLabel = button } = options;
  // A relative default such as "notes.txt" lands in the home directory, an absolute one stays as
  // it is, and none gives the home directory itself.
  const path = resolve(homedir(), defaultPath);
  const answer = await ask({ title, message: title, buttons: [buttonLabel, "Cancel"], path });
  // Blank text counts as cancelled, even with the confirming button.
  return answer.button === 0 && answer.path?.trim() ? resolve(homedir(), answer.path.trim()) : null;
}

/** Electron takes the options alone or after the window that a dialog belongs to. */
const lastOf = <Options>(args: unknown[]) => (args.at(-1) ?? {}) as Options;

export const dialog = {
  async showMessageBox(...args: unknown[]) {
    const { title = "", message, detail, buttons = ["OK"] } = lastOf<MessageBoxOptions>(args);
    const { button } = await ask({ title, message, detail, buttons });
    return { response: button, checkboxChecked: false };
  },
  showErrorBox(title: string, content: string) {
    console.error(`${title}: ${content}`);
    // Not awaited: the caller goes on while the question is still open.
    void ask({ title, message: title, detail: content, buttons: ["OK"] });
  },
  async showSaveDialog(...args: unknown[]) {
    const filePath = await askForPath(lastOf<SaveDialogOptions>(args) as OpenDialogOptions, "Save");
    return { canceled: !filePath, filePath: filePath ?? "" };
  },
  async showOpenDialog(...args: unknown[]) {
    const filePath = await askForPath(lastOf<OpenDialogOptions>(args), "Open");
    return { canceled: !filePath, filePaths: filePath ? [filePath] : [] };
  },
} satisfies Partial<Dialog>;
