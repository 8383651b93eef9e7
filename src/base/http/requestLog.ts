import { format } from "date-fns/format";
import { fieldsOf } from "../validation/fieldsOf";
import { handleLog, initLogValue } from "../log/handleLog";
import { requestUrl, type HttpRequest } from "./httpClient";
import { HttpError, type HttpResponse } from "./httpError";

type LoggedRequest = { url: string; payload?: unknown; networkMode?: string; method?: string };

/** Writes one line to the log for one request. The log redacts secrets. */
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

/** The `ended` hook of clients that log every request. Logs the error that the response's body contains, if any. */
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
