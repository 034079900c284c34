/** Babel then turns `import()` into `require()`: Jest runs no modules, and would refuse each such call. */
module.exports = () => ({
  pre() {
    this.file.set('@babel/plugin-proposal-dynamic-import', true);
  },
});
