import { format } from "date-fns/format";
import { fieldsOf } from "../validation/fieldsOf";
import { handleLog, initLogValue } from "../log/handleLog";
import { requestUrl, type HttpRequest } from "./httpClient";
import { HttpError, type HttpResponse } from "./httpError";

type LoggedRequest = { url: string; payload?: unknown; networkMode?: string; method?: string };

/** One line of the log for one request, from a record of its own. The log hides what is secret in it. */
export function logRequest(
  about: LoggedRequest,
  result: HttpResponse | Error,
  error: unknown = "",
): void {
  const response =
    result instanceof HttpError ? result.response : result instanceof Error ? undefined : result;
  const record = {
    ...initLogValue,
    ...about,
    status: response ? String(response.status) : "",
    error,
  };
  const day = format(new Date(), "dd-MM-yyyy");
  void (result instanceof Error ? handleLog.error(day, record) : handleLog.info(day, record));
}

/** `ended` hook of the clients that log every request: what was asked, and the body's own error. */
export function logEveryRequest(request: HttpRequest, result: HttpResponse | HttpError): void {
  const failure = result instanceof HttpError ? result.response?.data : undefined;
  logRequest(
    {
      url: requestUrl(request),
      payload: request.data,
      networkMode: request.networkMode,
      method: fieldsOf(request.data).method as string | undefined,
    },
    result,
    fieldsOf(failure).error ?? "",
  );
}
