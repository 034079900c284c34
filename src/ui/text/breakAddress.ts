/** Lets a line end inside an e-mail address before its "@" and its dots, where people can still read it. */
export const breakAddress = (text: string) =>
  text.replace(/\S+@\S+/g, (address) => address.replace(/[@.]/g, '\u200b$&'));
