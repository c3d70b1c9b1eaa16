// Addresses of the product's own servers, fixed for every build.

/** Served when neither the manifest nor the environment names a server. */
export const stagingApi = "https://api.staging.zumo.example";
export const stagingBytes = "https://bytes.staging.zumo.example";
