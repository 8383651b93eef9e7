// Jest's processes tell each other what has failed as JSON, which has no form for a BigInt. Without one, such a failure
// is not named, and its file never closes its local network: all later files of that process fail in its place. The code
// under test has a BigInt of its own, which stays as it is.
BigInt.prototype.toJSON = function () {
  return `${this.toString()}n`;
};
