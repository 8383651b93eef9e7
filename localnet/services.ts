import { announcements } from "./services/announcements";
import { appVersion } from "./services/appVersion";
import { keyRequest } from "./services/keyRequest";
import { nameService } from "./services/nameService";
import { remoteConfig } from "./services/remoteConfig";

/**
 * Every service: it registers its routes and returns the commands that tests may give it, each with one
 * argument. A command `show` of `announcements` is `control.announcements.show(...)` inside a process and
 * POST /net/_control/announcements/show from outside.
 */
export const services = { announcements, appVersion, keyRequest, nameService, remoteConfig };
