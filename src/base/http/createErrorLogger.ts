import { messageOf } from "../errors/messageOf";
import { HttpError } from "./httpError";

/**
 * Returns a function that a service's client wraps around its calls. It logs errors to the console, and throws them
 * again.
 */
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
