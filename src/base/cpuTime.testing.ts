/** For tests: the processor time that was spent so far, in milliseconds, which a busy machine doesn't stretch. */
export const cpuTime = (): number => {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
};
