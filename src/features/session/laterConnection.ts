// "Connect without an account", chosen while there was no signal. Once there is one, the report that it was chosen for connects.
import { readLocalGuestSession } from './identityMarkers';

/** False if the server gives no such account. Rejects as long as nobody can tell. */
type Connect = () => Promise<boolean>;

let connect: Connect = async () => {
  throw new Error('Nobody is here yet.');
};

export function setLaterConnection(connectGuest: Connect): void {
  connect = connectGuest;
}

/** Not for guests whose account has ended: a new one would not lead to the cases they have sent, so they decide themselves. */
export async function mayConnectLater(): Promise<boolean> {
  const guest = await readLocalGuestSession();
  return guest !== null && !guest.account;
}

export async function connectAsChosen(): Promise<boolean> {
  return (await mayConnectLater()) && connect();
}
