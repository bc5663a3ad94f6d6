"""A road to a server that takes its time, as that to another continent does, and may lose some."""

import asyncio
import threading

FIRST_WINDOW = 14600  # bytes, of a connection that is new or has been idle
IDLE = 1  # seconds


class SlowNetwork:
    """Listens at `url`, and takes so many seconds each way. A new connection costs both ways."""

    def __init__(self, delay):
        self.delay = delay
        self.swallows = lambda: False  # asked for each reply: no more of that connection arrives
        self.server_port = None  # where it leads
        self.loop = asyncio.new_event_loop()
        threading.Thread(target=self.loop.run_forever, daemon=True).start()
        listening = asyncio.start_server(self.connect, "127.0.0.1", 0)
        listener = asyncio.run_coroutine_threadsafe(listening, self.loop).result()
        self.url = f"http://127.0.0.1:{listener.sockets[0].getsockname()[1]}"

    async def connect(self, from_client, to_client):
        await asyncio.sleep(2 * self.delay)
        try:
            from_server, to_server = await asyncio.open_connection("127.0.0.1", self.server_port)
        except ConnectionError:  # the server has ended
            return to_client.close()
        await asyncio.gather(self.carry(from_client, to_server, lambda: False),
                             self.carry(from_server, to_client, lambda: self.swallows()))

    async def carry(self, source, target, swallows):
        """As TCP does, it sends a little, waits for the answer, and then sends twice as much."""
        window, sent, start = FIRST_WINDOW, 0, 0
        is_silent = False
        try:
            while data := await source.read(FIRST_WINDOW):
                pause = self.loop.time() - start
                if pause > 2 * self.delay:
                    sent = 0
                    window = FIRST_WINDOW if pause > IDLE else window
                elif sent + len(data) > window:
                    await asyncio.sleep(2 * self.delay - pause)
                    sent, window = 0, 2 * window
                if sent == 0:
                    start = self.loop.time()
                    is_silent = is_silent or swallows()
                sent += len(data)
                if not is_silent:
                    self.loop.call_later(self.delay, self.deliver, target, data)
        except ConnectionError:
            pass
        self.loop.call_later(self.delay, target.close)

    @staticmethod
    def deliver(target, data):
        if not target.is_closing():
            target.write(data)
