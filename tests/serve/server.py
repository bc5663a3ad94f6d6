"""Runs the example server, whose path is in the variable SERVE."""

import os
import random
import socket
import subprocess


def free_port():
    """None of those that the system gives to connections, which could take it meanwhile."""
    while True:
        with socket.socket() as free:
            port = random.randrange(10_000, 32_000)
            if free.connect_ex(("127.0.0.1", port)) != 0:
                return port


class Server:
    def __init__(self, *options):
        self.process = subprocess.Popen([os.environ["SERVE"], "--port", "0", *options],
                                        stdout=subprocess.PIPE, text=True)
        self.url = self.process.stdout.readline().split()[-1]

    def __enter__(self):
        return self

    def __exit__(self, *failure):
        self.stop()

    def stop(self):
        """Fails unless the server has run until now, and ends in good order."""
        was_running = self.process.poll() is None
        self.process.terminate()
        self.process.communicate()
        assert was_running and self.process.returncode == 0, "the server has died"
