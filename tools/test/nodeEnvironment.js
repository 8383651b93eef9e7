require("./bigIntToJson.js");
module.exports = require("jest-environment-node");
