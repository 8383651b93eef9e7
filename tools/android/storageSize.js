// By default, the store of the app's saved state can't grow beyond 6 MB. Once a long history has filled it, nothing
// more can be saved, not even a new account.
const { withGradleProperties } = require("expo/config-plugins");

const SIZE = { type: "property", key: "AsyncStorage_db_size_in_MB", value: "100" };

module.exports = (app) =>
  withGradleProperties(app, (config) => {
    config.modResults = [...config.modResults.filter(({ key }) => key !== SIZE.key), SIZE];
    return config;
  });
