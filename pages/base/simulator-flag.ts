/** Whether this build can play situations of the app without a service. What ships can't. */
export function simulatorFlag(): boolean {
  return __DEVELOPER_PAGES__;
}
