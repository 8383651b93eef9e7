require("./failedBigInts.js");
module.exports = require("jest-environment-node");
