import { buildRelease } from "./appBuild";

buildRelease(process.argv[2] === "android" ? "android" : "web").then(
  (output) => console.log(output.trim()),
  (error: Error) => {
    console.error(error.message);
    process.exitCode = 1;
  },
);
