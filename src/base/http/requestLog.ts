import { format } from "date-fns/format";
import { fieldsOf } from "../answers/fieldsOf";
import { handleLog, initLogValue } from "../log/handleLog";
import { requestAddress, type HttpRequest } from "./httpClient";
import { HttpFailure, type HttpAnswer } from "./httpFailure";

type Logged = { url: string; payload?: unknown; networkMode?: string; method?: string };

/** One line of the log for one request, from a record of its own. The log hides what is secret in it. */
export function logRequest(about: Logged, end: HttpAnswer | Error, error: unknown = ""): void {
  const answer = end instanceof HttpFailure ? end.response : end instanceof Error ? undefined : end;
  const record = {
    ...initLogValue,
    ...about,
    status: answer ? String(answer.status) : "",
    error,
  };
  const day = format(new Date(), "dd-MM-yyyy");
  void (end instanceof Error ? handleLog.error(day, record) : handleLog.info(day, record));
}

/** `ended` hook of the clients that log every request: what was asked, and the body's own error. */
export function logEveryRequest(request: HttpRequest, end: HttpAnswer | HttpFailure): void {
  const failure = end instanceof HttpFailure ? end.response?.data : undefined;
  logRequest(
    {
      url: requestAddress(request),
      payload: request.data,
      networkMode: request.networkMode,
      method: fieldsOf(request.data).method as string | undefined,
    },
    end,
    fieldsOf(failure).error ?? "",
  );
}
