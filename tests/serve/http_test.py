"""What the example server lets strangers do."""

import gzip
import http.client
import json
import os
import resource
import socket
import subprocess
import tempfile
import time
import unittest
import urllib.parse

from server import Server


class Safety(unittest.TestCase):
    address = "127.0.0.1"  # from which the requests come

    def setUp(self):
        self.serve()

    def serve(self, *options):
        self.server = Server(*options)
        self.addCleanup(self.server.stop)
        self.host = urllib.parse.urlparse(self.server.url).netloc

    def start(self, *options):
        """One that is expected to end at once."""
        return subprocess.run([os.environ["SERVE"], *options], capture_output=True, timeout=60)

    def ask(self, method, path, body="", **headers):
        headers = {"Host": self.host, "Origin": "http://" + self.host, **headers}
        connection = http.client.HTTPConnection(self.host, timeout=120,
                                                source_address=(self.address, 0))
        self.addCleanup(connection.close)
        connection.request(method, path, body,
                           {name.replace("_", "-"): text for name, text in headers.items() if text})
        response = connection.getresponse()
        response.body = response.read()
        return response

    def enter(self, **headers):
        """As a page does that shows nothing yet."""
        return self.ask("POST", "/chart", "gantt.seen=", **headers)

    def visit(self, **headers):
        return self.enter(**headers).getheader("Set-Cookie").split(";")[0]

    def picture(self, cookie, fields="gantt.cmd=paint"):
        reply = self.ask("POST", "/chart", fields + "&gantt.seen=none", Cookie=cookie)
        return json.loads(reply.body)["image"]

    def test_refusals_change_nothing(self):
        cookie = self.visit()
        before = self.picture(cookie)
        scroll = "gantt.cmd=scroll&gantt.pane=6&gantt.lines=5"
        reasons = {403: b"Only pages of |This server doesn't know itself as ",
                   410: b"The visit had ended. This is a fresh plan.$"}
        for status, method, path, body, headers in [
            (403, "POST", "/chart", scroll, {"Origin": "http://elsewhere.example"}),
            (403, "POST", "/chart", scroll, {"Origin": None}),
            (403, "POST", "/chart", scroll, {"Host": "e.example", "Origin": "http://e.example"}),
            (403, "GET", "/", "", {"Host": "evil.example"}),
            (410, "POST", "/chart", scroll, {"Cookie": cookie[:-32] + "0" * 32}),
            (410, "POST", "/chart", scroll, {"Cookie": None}),
            (404, "GET", "/chart?" + scroll, "", {}),
            (404, "GET", "/gantt/../main.cpp", "", {}),
            (404, "GET", "/../../etc/passwd", "", {}),
            (404, "PUT", "/chart", scroll, {}),
            (400, "POST", "/chart", "gantt.cmd=click&gantt.x=1e9&gantt.y=1", {}),
            (400, "POST", "/chart", "gantt.cmd=scroll&gantt.pane=17&gantt.lines=5", {}),
            (400, "POST", "/chart", "gantt.width=500&gantt.height=4097", {}),
            (400, "POST", "/chart", "gantt.input=press&gantt.x=99999", {}),
            (400, "POST", "/chart", "button=shell", {}),
            (413, "POST", "/chart", scroll + "&x=" + "x" * 256 * 1024, {}),
            (413, "POST", "/chart", gzip.compress(b"x" * 10**7), {"Content_Encoding": "gzip"}),
        ]:
            with self.subTest(path=path, body=body[:50], headers=headers):
                response = self.ask(method, path, body, **{"Cookie": cookie, **headers})
                self.assertEqual(response.status, status)
                self.assertRegex(response.body, reasons.get(status, b"^$"))
                self.assertEqual(response.getheader("Connection"), "close")
        self.assertTrue(self.picture(cookie) == before)

    def test_replies_have_the_protecting_headers(self):
        visit = self.enter()
        port = self.host.split(":")[1]
        self.assertRegex(visit.getheader("Set-Cookie"),
                         f"^visitor{port}=[0-9a-f]{{32}}; HttpOnly; SameSite=Strict$")
        for response in visit, self.ask("GET", "/"):
            self.assertIn("default-src 'self'", response.getheader("Content-Security-Policy"))
            self.assertEqual(response.getheader("X-Content-Type-Options"), "nosniff")
            self.assertEqual(response.getheader("Cache-Control"), "no-store")
            self.assertEqual(response.getheader("Vary"), "Accept-Encoding")
        self.assertEqual(self.ask("HEAD", "/").status, 200)

    def test_visitors_are_apart_and_limited(self):
        made_up = f"visitor{self.host.split(':')[1]}=" + "1" * 32
        cookies = []
        for self.address in "127.0.0.2", "127.0.0.3", "127.0.0.4", "127.0.0.5":
            cookies += [self.visit(Cookie=made_up) for _ in range(8)]
            self.assertEqual(self.enter().status, 503)
        self.assertEqual(len({made_up, *cookies}), 33)
        self.assertIsNone(self.enter(Cookie="a=b; " + cookies[0]).getheader("Set-Cookie"))

        before = self.picture(cookies[0])
        click_on_bar = "gantt.mode=delete&gantt.cmd=click&gantt.x=510&gantt.y=93"
        self.assertTrue(self.picture(cookies[0], click_on_bar) != before)
        self.assertTrue(self.picture(cookies[1]) == before)

    def test_slow_connections_keep_nobody_waiting(self):
        def keep_waiting(addresses):
            for address in addresses * 20:
                connection = socket.create_connection(tuple(self.host.split(":")),
                                                      source_address=(address, 0))
                self.addCleanup(connection.close)
                connection.sendall(b"GET / HTTP/1.1\r\n")

        def time_of_answer():
            start = time.monotonic()
            self.assertEqual(self.ask("GET", "/").status, 200)
            return time.monotonic() - start

        keep_waiting(["127.0.0.2", "127.0.0.3", "127.0.0.4", "127.0.0.5", "127.0.0.6"])
        self.assertLess(time_of_answer(), 2)

    def test_a_connection_takes_many_requests_and_no_thread(self):
        connections = []
        for address in "127.0.0.2", "127.0.0.3", "127.0.0.4", "127.0.0.5", "127.0.0.6":
            for _ in range(16):
                connection = http.client.HTTPConnection(self.host, timeout=60,
                                                        source_address=(address, 0))
                self.addCleanup(connection.close)
                connections.append(connection)
                connection.request("GET", "/")
                connection.getresponse().read()
        start = time.monotonic()
        for connection in connections:
            before = connection.sock
            connection.request("GET", "/")
            self.assertEqual(connection.getresponse().read()[:15], b"<!DOCTYPE html>")
            self.assertIs(connection.sock, before)
        self.assertLess(time.monotonic() - start, 3)

        one = connections[0].sock
        one.sendall(b"GET / HTTP/1.1\r\nHost: %b\r\n\r\n" % self.host.encode() * 2)
        text = b""
        while text.count(b"</html>") < 2:
            text += one.recv(65536)

    def test_no_request_hides_in_another(self):
        hidden = f"GET /page.css HTTP/1.1\r\nHost: {self.host}\r\n\r\n"
        seen = "gantt.seen="
        for status, path, lengths, body in [
            (404, "/nowhere", f"Content-Length: {len(hidden)}", ""),
            (200, "/chart", f"Content-Length: 11\r\nContent-Length: {11 + len(hidden)}", seen),
            (200, "/chart", f"Content-Length: 11, {11 + len(hidden)}", seen),
            (200, "/chart", f"Content-Length : {11 + len(hidden)}\r\nContent-Length: 11", seen),
            (200, "/chart", f"Content-Length: {11 + len(hidden)}\nContent-Length: 11", seen),
            (200, "/chart", "Content-Length: 4\r\nTransfer-Encoding: chunked",
             f"b\r\n{seen}\r\n0\r\n\r\n"),
        ]:
            with (self.subTest(lengths=lengths),
                  socket.create_connection(tuple(self.host.split(":"))) as connection):
                connection.sendall(f"POST {path} HTTP/1.1\r\nHost: {self.host}\r\nOrigin: http://"
                                   f"{self.host}\r\n{lengths}\r\n\r\n{body}{hidden}".encode())
                answer = b"".join(iter(lambda: connection.recv(65536), b""))
                self.assertEqual(answer.count(b"HTTP/1.1 "), 1)
                self.assertTrue(answer.startswith(b"HTTP/1.1 %d" % status))

    def test_no_head_is_endless_and_no_reply_is_multiplied(self):
        ranges = self.ask("GET", "/", Range="bytes=" + ",".join(["0-"] * 100))
        self.assertTrue(ranges.body == self.ask("GET", "/").body)
        for start, part in (b"GET /", b"a" * 1000), (b"GET / HTTP/1.1\r\n", b"A: b\r\n" * 200):
            with socket.create_connection(tuple(self.host.split(":"))) as connection:
                with self.assertRaises(ConnectionError):
                    connection.sendall(start + part * 50_000)

    def test_long_lines_do_not_overflow_a_small_stack(self):
        limits = resource.getrlimit(resource.RLIMIT_STACK)
        self.addCleanup(resource.setrlimit, resource.RLIMIT_STACK, limits)
        resource.setrlimit(resource.RLIMIT_STACK, (2 * 1024 * 1024, limits[1]))
        self.serve()
        self.assertEqual(self.ask("POST", "/" + "a" * 8000).status, 404)
        self.assertEqual(self.ask("GET", "/", Range="bytes=" + "0" * 8000 + "-").status, 200)

    def test_it_is_known_by_its_addresses_and_by_its_proxy(self):
        self.serve("--listen", "0.0.0.0")
        self.host = self.host.replace("0.0.0.0", "127.0.0.1")
        self.assertEqual(self.enter().status, 200)

        self.serve("--origin", "https://plans.example/")
        self.assertEqual(self.server.url, "https://plans.example/")
        self.assertEqual(self.start("--origin", "https://plans.example/house").returncode, 1)

    def test_a_second_server_does_not_share_the_port(self):
        self.assertEqual(self.start("--port", self.host.split(":")[1]).returncode, 1)

    def test_what_a_killed_server_leaves_goes_at_the_next_start(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        os.environ["TMPDIR"] = folder.name
        self.addCleanup(os.environ.pop, "TMPDIR")
        self.serve()
        self.enter()
        killed = Server()
        self.host = urllib.parse.urlparse(killed.url).netloc
        self.enter()
        killed.process.kill()
        killed.process.communicate()
        self.assertEqual(len(os.listdir(folder.name)), 2)
        self.serve()
        self.assertEqual(len(os.listdir(folder.name)), 1)


if __name__ == "__main__":
    unittest.main()
