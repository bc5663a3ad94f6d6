"""The configuration of docs/deployment.md, as it stands there, in front of both example hosts."""

import http.client
import json
import os
import re
import shutil
import ssl
import subprocess
import tempfile
import time
import unittest

from server import Server, free_port

DEPLOYMENT = os.path.join(os.path.dirname(__file__), "../../docs/deployment.md")
AROUND = """
daemon off; pid nginx.pid; error_log error.log;
events {}
http {
    access_log off; client_body_temp_path body; proxy_temp_path proxy; fastcgi_temp_path fastcgi;
    uwsgi_temp_path uwsgi; scgi_temp_path scgi;
    include plans.conf;
}"""


@unittest.skipUnless(shutil.which("nginx"), "nginx is not installed")
class BehindNginx(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = folder.name
        os.environ["TMPDIR"] = self.folder  # killed servers leave theirs
        self.addCleanup(os.environ.pop, "TMPDIR")
        self.ports = {port: str(free_port()) for port in ("443", "8101", "8102", "8200")}
        self.port = self.ports["443"]
        with open(DEPLOYMENT) as page:
            configuration = re.search(r"```nginx\n(.*?)```", page.read(), re.S)[1]
        configuration = re.sub(rf"\b({'|'.join(self.ports)})\b", lambda one: self.ports[one[0]],
                               configuration).replace("/etc/ssl", self.folder)
        configuration = configuration.replace("plans.example.org", "localhost")
        for name, text in ("plans.conf", configuration), ("nginx.conf", AROUND):
            with open(os.path.join(self.folder, name), "w") as file:
                file.write(text)
        subprocess.run(["openssl", "req", "-x509", "-newkey", "rsa:2048", "-nodes", "-subj",
                        "/CN=localhost", "-keyout", "plans.key", "-out", "plans.pem"],
                       cwd=self.folder, check=True, capture_output=True)
        self.serve = {port: self.start_serve(port) for port in ("8101", "8102")}
        origin = f"https://localhost:{self.port}"
        self.start([os.environ["TWO_PLANS"], self.ports["8200"], origin])
        self.start(["nginx", "-e", "error.log", "-p", self.folder, "-c", "nginx.conf"])
        self.cookies = {}
        self.wait_for("/plans/health")
        self.wait_for("/shared/")

    def start(self, command):
        process = subprocess.Popen(command, cwd=self.folder, stdout=subprocess.DEVNULL)
        self.addCleanup(process.wait)
        self.addCleanup(process.terminate)

    def start_serve(self, port):
        server = Server("--port", self.ports[port], "--origin", f"https://localhost:{self.port}")
        self.addCleanup(server.process.communicate)
        self.addCleanup(server.process.kill)
        return server

    def wait_for(self, path):
        for _ in range(100):
            try:
                if self.ask("GET", path).status == 200:
                    return
            except OSError:
                pass
            time.sleep(0.1)
        self.fail(path)

    def ask(self, method, path, body="", **headers):
        """As a browser does, which keeps its cookies."""
        connection = http.client.HTTPSConnection("localhost", self.port, timeout=60,
                                                 context=ssl._create_unverified_context())
        self.addCleanup(connection.close)
        connection.request(method, path, body, {
            "Origin": f"https://localhost:{self.port}",
            "Content-Type": "application/x-www-form-urlencoded",
            "Cookie": "; ".join("=".join(one) for one in self.cookies.items()), **headers})
        response = connection.getresponse()
        response.body = response.read()
        for cookie in response.headers.get_all("Set-Cookie", []):
            self.cookies.update([cookie.split(";")[0].split("=")])
        return response

    def paint(self, seen="x"):
        return self.ask("POST", "/plans/chart", f"gantt.cmd=paint&gantt.page=a&gantt.seen={seen}")

    def process(self):
        """That which has the visitor's plan."""
        return next(name for name, port in self.ports.items()
                    if port == self.cookies["plans_process"])

    def test_a_visitor_stays_where_his_plan_is(self):
        self.assertIn(b"page.js", self.ask("GET", "/plans/").body)
        self.assertEqual(self.paint(seen="").status, 200)
        first = self.process()
        self.assertEqual([self.paint().status for _ in range(18)], [200] * 18)

        self.serve[first].process.kill()
        self.serve[first].process.wait()
        self.assertEqual(self.paint().status, 410)
        self.assertEqual(self.paint(seen="").status, 200)
        second = self.process()
        self.assertNotEqual(first, second)
        self.start_serve(first)
        self.assertEqual([self.paint().status for _ in range(4)], [200] * 4)
        self.assertEqual(self.process(), second)

    def test_newcomers_go_where_there_is_room(self):
        places = 2 * 32
        start, statuses = time.monotonic(), []
        for _ in range(places + 1):
            self.cookies = {}
            while (reply := self.paint(seen="")).status == 429:  # as one address asks for all
                time.sleep(0.2)
            statuses.append(reply.status)
        if time.monotonic() - start > 110:
            self.skipTest("the first have been idle for so long that they make way")
        self.assertEqual(statuses, [200] * places + [503])
        self.assertIn(b"too many visitors", reply.body)

    def test_a_shared_plan_is_one_for_all(self):
        self.assertIn(b"chart/", self.ask("GET", "/shared/").body)
        self.assertEqual(self.ask("GET", "/shared/gantt/gantt.js").status, 200)
        house = "/shared/chart/house"
        reply = self.ask("POST", house, "gantt.cmd=paint&gantt.seen=")
        self.assertIn("image", json.loads(reply.body))
        self.assertEqual(self.ask("POST", house, "", Origin="https://elsewhere.example").status, 403)

        second = subprocess.run([os.environ["TWO_PLANS"], str(free_port())], cwd=self.folder,
                                capture_output=True, text=True, timeout=60)
        self.assertEqual(second.returncode, 1)
        self.assertIn("is open in another process", second.stderr)


if __name__ == "__main__":
    unittest.main()
