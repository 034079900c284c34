/*
 * Gives the web the streaming SHA-256 that runs in JavaScript.
 */
import { hashes } from './hashes';

export const { sha256Stream } = hashes;
