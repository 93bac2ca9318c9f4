// A browser has a random source of its own.
