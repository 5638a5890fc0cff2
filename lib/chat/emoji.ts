export const CHAT_EMOJI_PALETTE: readonly string[] =
  "👍 ❤️ 😂 🎉 👀 🙏 ✅ 🔥 😊 😮 💯 🚀 👏 💡 ⚡ 🎯 📎 📝 ✨ 😅 🤔 👋 💪 ⭐".split(" ");

/** Offered on the message itself. */
export const QUICK_REACTIONS: readonly string[] = ["✅", "👀", "🙌"];
