require("./failedBigInts.js");
module.exports = require("jest-fixed-jsdom");
