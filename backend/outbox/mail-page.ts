/**
 * How a mail looks. Programs for mails know little: tables, styles within the tags, and the fonts of the device. Everything in a mail is
 * text that somebody may have written, and is escaped here.
 */
import type { MailContent } from '@contract/routes';
import { escapeMarkup } from '@helpers/escape-markup';

export interface MailFrame {
  /** The company that sends it. */
  company: string;
  /** Where its people find the client; a mail without a button leads there. */
  address: string;
}

const FONT = "font-family:-apple-system,'Segoe UI',Roboto,Helvetica,Arial,sans-serif";
/** Else, programs read them out as tables, and put space between the cells. */
const TABLE = 'role="presentation" cellpadding="0" cellspacing="0" border="0"';
/** The editions have colours of their own; these go with all of them. */
const [INK, SOFT_INK, PAGE] = ['#1a1a1a', '#6d6c70', '#f4f4f6'];

const isWebAddress = (address: string | undefined): address is string =>
  /^https?:\/\//i.test(address ?? '') && URL.canParse(address!);

export function mailText({ body, actionURL, actionText, thankyou }: MailContent, { company, address }: MailFrame): string {
  const isLeading = isWebAddress(actionURL);
  const link = isLeading && [actionText, actionURL].filter(Boolean).join('\n');
  return [body, link, thankyou, [company, !isLeading && address].filter(Boolean).join('\n')].filter(Boolean).join('\n\n');
}

export function mailPage(content: MailContent, { company, address }: MailFrame): string {
  const { title, body, actionURL, actionText, thankyou } = content;
  const isLeading = isWebAddress(actionURL);
  const home = `<a href="${escapeMarkup(address)}" style="color:${SOFT_INK}">${escapeMarkup(address.replace(/^https?:\/\//, ''))}</a>`;
  return `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="light">
<title>${escapeMarkup(title)}</title>
</head>
<body style="margin:0;padding:0;background:${PAGE}">
<table ${TABLE} width="100%" style="background:${PAGE}"><tr><td align="center" style="padding:32px 16px">
<table ${TABLE} width="560" style="width:100%;max-width:560px;text-align:left">
${row(`font-size:14px;font-weight:700;color:${SOFT_INK};padding:0 4px 12px`, inLines(company))}
<tr><td style="background:#ffffff;border-radius:12px;padding:32px 28px"><table ${TABLE} width="100%">
${row(`font-size:22px;line-height:1.3;font-weight:700;color:${INK}`, inLines(title))}
${row(`font-size:16px;line-height:1.5;color:${INK};padding-top:12px`, inLines(body))}
${isLeading ? button(actionURL, actionText || actionURL) : ''}
${row(`font-size:16px;line-height:1.5;color:${INK};padding-top:24px`, inLines(thankyou))}
</table></td></tr>
${isLeading ? '' : row(`font-size:13px;padding:16px 4px 0`, home)}
</table>
</td></tr></table>
</body>
</html>`;
}

const inLines = (text: string | null | undefined): string => escapeMarkup(text?.trim() ?? '').replace(/\r?\n/g, '<br>');

const row = (style: string, markup: string): string =>
  markup && `<tr><td dir="auto" style="${FONT};${style};word-break:break-word">${markup}</td></tr>`;

const button = (address: string, text: string): string =>
  `<tr><td style="padding-top:24px"><table ${TABLE}><tr><td bgcolor="${INK}" style="border-radius:8px">
<a href="${escapeMarkup(address)}" style="display:inline-block;padding:13px 24px;${FONT};font-size:16px;font-weight:700;line-height:1.3;color:#ffffff;text-decoration:none;word-break:break-word">${escapeMarkup(text)}</a>
</td></tr></table></td></tr>`;
