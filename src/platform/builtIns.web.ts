// A browser has them all.
