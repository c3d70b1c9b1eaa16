/** What an outside program asks for. */
export interface AuthorizationParams {
  readonly clientId: string;
  readonly redirectUri: string;
  readonly responseType: string;
  readonly state: string;
  readonly codeChallenge: string;
  readonly codeChallengeMethod: string;
  readonly resource: string;
  readonly scope: string;
}

/** Reads a program's request from the query of its address. */
export function authorizationParams(query: string): AuthorizationParams {
  const given = new URLSearchParams(query);
  const valueOf = (name: string) => given.get(name) ?? "";
  return {
    clientId: valueOf("client_id"),
    redirectUri: valueOf("redirect_uri"),
    responseType: valueOf("response_type"),
    state: valueOf("state"),
    codeChallenge: valueOf("code_challenge"),
    codeChallengeMethod: valueOf("code_challenge_method"),
    resource: valueOf("resource"),
    scope: valueOf("scope"),
  };
}
