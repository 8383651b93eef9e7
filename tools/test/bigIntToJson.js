// Jest's processes report failures to each other as JSON, which can't represent a BigInt. Without this, a failure that
// contains one isn't reported, and its test file never closes its local network, so all later files in that process
// fail instead. The code under test has its own `BigInt`, which this doesn't change.
BigInt.prototype.toJSON = function () {
  return `${this.toString()}n`;
};
