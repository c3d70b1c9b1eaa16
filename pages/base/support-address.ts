/** Where people write when the app can't help them any further. */
export const supportAddress = "help@zumo.example";
