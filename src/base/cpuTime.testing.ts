/** CPU time that this process has used, in milliseconds. Unlike wall-clock time, it doesn't grow on a busy machine. */
export const cpuTime = (): number => {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
};
