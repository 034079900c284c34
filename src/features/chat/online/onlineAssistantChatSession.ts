// Keeps the running online replies, so that those of one chat or all of them can be stopped.

export type OnlineAssistantChatSession = ReturnType<typeof createOnlineAssistantChatSession>;

const running = new Set<AbortController>();

export function createOnlineAssistantChatSession() {
  const own = new Set<AbortController>();
  let closed = false;

  function release(controller: AbortController) {
    own.delete(controller);
    running.delete(controller);
  }
  function abortAll() {
    for (const controller of [...own]) {
      release(controller);
      controller.abort();
    }
  }

  return {
    isClosed: () => closed,
    /** For one reply; `release` it when the reply has ended. After `close` it is aborted from the start. */
    newController(): AbortController {
      const controller = new AbortController();
      if (closed) controller.abort();
      else {
        own.add(controller);
        running.add(controller);
      }
      return controller;
    },
    release,
    abortAll,
    close() {
      closed = true;
      abortAll();
    },
  };
}

/** Called when the person withdraws their consent. */
export function abortAllOnlineReplies(): void {
  for (const controller of [...running]) controller.abort();
}
