/**
 * Added to the text that members see after signing up. If their address already has an account, the service answers as
 * usual but sends no mail.
 */
export const NO_MAIL = "No email? You may already have an account: log in or reset your password.";
