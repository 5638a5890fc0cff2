import { resolve } from "node:path";
import { test } from "vitest";
import { readCaptcha } from "../server/resources/accounts/readCaptcha";
import { shareApplication } from "./shareApplication";
import { fill, press, see } from "./user";

const application = shareApplication({ serverArgs: ["--captcha", "on"] });
const PASSWORD = "a quiet harbour";

const page = () => application.current.page;

/** Types what the picture of the security check says. A new picture empties the field. */
async function passSecurityCheck(): Promise<void> {
  await page().waitForSelector('[placeholder="Enter characters"][value=""]:enabled');
  const address = await page().$eval('img[alt="Captcha letters and numbers"]', (image) => image.src);
  await fill(page(), "Security check", readCaptcha(decodeURIComponent(address)));
}

async function signInWith(password: string): Promise<void> {
  await fill(page(), "Email", "maya@example.com");
  await fill(page(), "Password", password);
  await passSecurityCheck();
  await page().keyboard.press("Enter");
}

async function signOut(): Promise<void> {
  await press(page(), "Open profile for Maya Ruiz");
  await press(page(), "Sign out");
}

test("a person signs up with a picture of themselves, and stays signed in", async () => {
  await press(page(), "Sign up");
  await fill(page(), "Full name", "Maya Ruiz");
  await fill(page(), "Email", "maya@example.com");
  const [chooser] = await Promise.all([page().waitForFileChooser(), press(page(), "Upload photo")]);
  await chooser.accept([resolve("assets/icon.png")]);
  await press(page(), "Select state");
  await press(page(), "Texas");
  await fill(page(), "City", "Austin");
  await fill(page(), "Password", PASSWORD);
  await fill(page(), "Confirm password", "a quite harbour");
  await passSecurityCheck();
  await press(page(), "Create account");
  await see(page(), "Passwords do not match.");

  await fill(page(), "Confirm password", PASSWORD);
  await press(page(), "Create account");
  await see(page(), "Pick a group");
  await page().waitForSelector('[aria-label="Open profile for Maya Ruiz"] img');

  await page().reload();
  await see(page(), "Pick a group");
});

test("a wrong password is told, and the right one lets in", async () => {
  await signOut();
  await signInWith("a loud harbour");
  await see(page(), "Invalid email or password.");
  await page().waitForSelector("form input:focus");
  await fill(page(), "Password", PASSWORD);
  await page().keyboard.press("Enter");
  await see(page(), "Pick a group");
});

test("without its server the page says so, and works again when the server is back", async () => {
  await signOut();
  await page().waitForSelector('img[alt="Captcha letters and numbers"]');
  await application.current.stopServer();
  await signInWith(PASSWORD);
  await see(page(), "Could not reach the server.");

  await application.current.startServer();
  await press(page(), "Refresh captcha");
  await signInWith(PASSWORD);
  await see(page(), "Pick a group");
});

test("whoever guesses passwords is told how long to wait", async () => {
  await signOut();
  await signInWith("harbour number 1");
  await see(page(), "Invalid email or password.");
  // One picture bears five tries, and so does the account.
  for (const guess of [2, 3, 4, 5]) {
    await page().waitForSelector("form input:focus");
    await fill(page(), "Password", `harbour number ${guess}`);
    await Promise.all([
      page().waitForResponse((answer) => answer.request().method() === "POST"),
      page().keyboard.press("Enter"),
    ]);
  }
  await press(page(), "Refresh captcha");
  await signInWith(PASSWORD);
  await see(page(), "Too many wrong passwords. Try again in");
});
