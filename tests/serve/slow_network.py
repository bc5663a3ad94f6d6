"""A road to a server that takes its time, as that to another continent does."""

import asyncio
import threading


class SlowNetwork:
    """Listens at `url`, and takes so many seconds each way. A new connection costs both ways."""

    def __init__(self, delay):
        self.delay = delay
        self.server_port = None  # where it leads
        self.loop = asyncio.new_event_loop()
        threading.Thread(target=self.loop.run_forever, daemon=True).start()
        listening = asyncio.start_server(self.connect, "127.0.0.1", 0)
        listener = asyncio.run_coroutine_threadsafe(listening, self.loop).result()
        self.url = f"http://127.0.0.1:{listener.sockets[0].getsockname()[1]}"

    async def connect(self, from_client, to_client):
        await asyncio.sleep(2 * self.delay)
        from_server, to_server = await asyncio.open_connection("127.0.0.1", self.server_port)
        await asyncio.gather(self.carry(from_client, to_server), self.carry(from_server, to_client))

    async def carry(self, source, target):
        """The bytes arrive late, but keep their distance."""
        try:
            while data := await source.read(1 << 16):
                self.loop.call_later(self.delay, self.deliver, target, data)
        except ConnectionError:
            pass
        self.loop.call_later(self.delay, target.close)

    @staticmethod
    def deliver(target, data):
        if not target.is_closing():
            target.write(data)
