import { messageOf } from "../errors/messageOf";
import { HttpError } from "./httpError";

/** Makes what a service's client puts around its calls: a failure leaves a line in the console, and goes on. */
export const createErrorLogger =
  (service: string) =>
  async <T>(call: string, request: Promise<T>, about: object = {}): Promise<T> => {
    try {
      return await request;
    } catch (error) {
      const { status, data } = (error instanceof HttpError && error.response) || {};
      const message = messageOf(error);
      console.warn(`[${service}] ${call} ERROR`, { ...about, status, data, message });
      throw error;
    }
  };
