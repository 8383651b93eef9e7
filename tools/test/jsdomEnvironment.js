require("./bigIntToJson.js");
module.exports = require("jest-fixed-jsdom");
