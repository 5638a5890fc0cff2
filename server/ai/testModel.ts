import { LLMock } from "@copilotkit/aimock";

/** An endpoint on this machine that answers what a test tells it to. Whoever starts it calls `mock.stop()`. */
export async function startTestModel() {
  const mock = new LLMock({ port: 0, logLevel: "silent" });
  await mock.start();
  const settings = { url: `${mock.url}/v1`, name: "test-model", key: "sk-test-secret" };
  return {
    /** `mock.onMessage(pattern, { content })`, `mock.nextRequestError(503)`, `mock.getRequests()` */
    mock,
    /** For `startTestServer({ model })`. */
    settings,
    /** For `startApplication`. */
    serverArgs: ["--ai-url", settings.url, "--ai-model", settings.name],
    serverVariables: { KESTROVA_SERVER_AI_KEY: settings.key },
  };
}
