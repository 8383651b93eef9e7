// React Native asks its activity for the link that started the app. When Android recreates the activity, it passes the
// original intent again, which would reopen a payment link's review after the payment. So a repeated intent is dropped.
// A link tapped before React Native runs replaces the old one, since nothing else receives it yet.
const { CodeGenerator, withMainActivity } = require("expo/config-plugins");

const ADDITIONS = [
  {
    tag: "old-link",
    anchor: /super\.onCreate\(null\)/,
    offset: 0,
    newSrc: `    val isFromHistory = (intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (savedInstanceState != null || isFromHistory) {
      intent = android.content.Intent(android.content.Intent.ACTION_MAIN)
    }`,
  },
  {
    tag: "new-link",
    anchor: /^class MainActivity\b/,
    offset: 1,
    newSrc: `  override fun onNewIntent(intent: android.content.Intent) {
    setIntent(intent)
    super.onNewIntent(intent)
  }
`,
  },
];

module.exports = (app) =>
  withMainActivity(app, (config) => {
    for (const addition of ADDITIONS) {
      const src = config.modResults.contents;
      // Throws if no line matches the anchor.
      const merged = CodeGenerator.mergeContents({ ...addition, src, comment: "//" });
      config.modResults.contents = merged.contents;
    }
    return config;
  });
