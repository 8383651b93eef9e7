// React asks its activity for the link that has started the app. Android starts an activity anew with the intent that
// it once had, and would open the review of a payment link again after the payment: such an intent is forgotten. A link
// that is tapped before React runs takes the old one's place, since nobody else hears of it.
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
      // Throws where no line is like the anchor.
      const merged = CodeGenerator.mergeContents({ ...addition, src, comment: "//" });
      config.modResults.contents = merged.contents;
    }
    return config;
  });
