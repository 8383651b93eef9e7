/** While a call for a key is in progress, further calls for that key share it instead of starting their own. */
export function createSingleFlight<T>() {
  const flights = new Map<string, Promise<T>>();
  return (key: string, start: () => Promise<T>): Promise<T> => {
    const running = flights.get(key);
    if (running) return running;
    const flight = start().finally(() => flights.delete(key));
    flights.set(key, flight);
    return flight;
  };
}
