// Android blocks unencrypted connections, but the local network uses plain HTTP. This lets release builds reach it
// through `adb reverse`, and a user's own node at home by its `.local` name. Debug builds can connect anyway.
const { mkdirSync, writeFileSync } = require("node:fs");
const path = require("node:path");
const { withDangerousMod } = require("expo/config-plugins");

const FILES = {
  "AndroidManifest.xml": `<manifest xmlns:android="http://schemas.android.com/apk/res/android">
  <application android:networkSecurityConfig="@xml/local_network" />
</manifest>
`,
  "res/xml/local_network.xml": `<network-security-config>
  <domain-config cleartextTrafficPermitted="true">
    <domain>localhost</domain>
    <domain includeSubdomains="true">local</domain>
  </domain-config>
</network-security-config>
`,
};

module.exports = (app) =>
  withDangerousMod(app, [
    "android",
    (config) => {
      for (const [name, text] of Object.entries(FILES)) {
        const file = path.join(config.modRequest.platformProjectRoot, "app/src/release", name);
        mkdirSync(path.dirname(file), { recursive: true });
        writeFileSync(file, text);
      }
      return config;
    },
  ]);
