// `npm run documents`: all layouts of some sample resumes, with pictures of their pages.
process.argv.splice(2, 0, "scripts/documents.ts");
await import("./run.mjs");
