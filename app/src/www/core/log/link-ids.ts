const AFTER_PAGE = /(\/url|\/signup\/companysetup|\/lostpassword\/resetpassword)\/[^\s?#"]+/g;
const IN_QUERY = /\b(urlId=)[^\s&#"]+/gi;

/** Whoever has the id of a set-up or reset link owns the account, so no log and no page view may hold it. */
export function maskLinkIds(text: string): string {
  return text.replace(AFTER_PAGE, '$1/***').replace(IN_QUERY, '$1***');
}
