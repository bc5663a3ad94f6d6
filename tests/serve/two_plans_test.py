"""Two charts in one page keep their own plans, whatever becomes of their server and its disk."""

import http.client
import os
import resource
import subprocess
import tempfile
import unittest
import urllib.parse

from selenium.webdriver.common.keys import Keys

from browser import BrowserTest, Chart
from server import free_port

FIRST, SECOND = 63, 93  # rows
NAME = 100
DAY, DIG = 11, 600  # a place in the bar of the second task
UNSAVED = "The latest changes are not on the disk yet."


class TwoPlans(BrowserTest):
    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = folder.name
        self.port = str(free_port())
        self.resize(1000, 980)
        self.house, self.garden = (Chart(self.browser, name) for name in ("house", "garden"))

    def start(self):
        # Without the signals of Python, a file that gets too large would end it.
        self.process = subprocess.Popen([os.environ["TWO_PLANS"], self.port], cwd=self.folder,
                                        stdout=subprocess.PIPE, text=True, restore_signals=False)
        self.addCleanup(self.process.communicate)
        self.addCleanup(self.process.kill)
        self.url = self.process.stdout.readline().split()[-1]

    def serve(self):
        self.start()
        self.addCleanup(self.browser.get, "about:blank")  # first: the page may still ask something
        self.open(self.url)
        for chart in self.house, self.garden:
            chart.settle()

    def stop(self):
        self.process.kill()
        self.process.wait()  # it locks its files until it has ended

    def restart(self):
        self.stop()
        self.start()

    def saved(self):
        path = os.path.join(self.folder, "house.csv")
        if not os.path.exists(path):
            return ""
        with open(path, encoding="utf-8-sig") as file:
            return file.read()

    def test_each_plan_is_there_after_a_restart(self):
        self.serve()
        editor = self.house.element("editor")
        self.house.mouse((NAME, SECOND), "down", "up", "down", "up")
        self.assertEqual(editor.get_property("value"), "Dig")
        self.house.type("Fundament für Süd", Keys.ENTER)
        self.garden.type(Keys.TAB, Keys.DOWN, Keys.F2)
        self.assertEqual(self.garden.element("editor").get_property("value"), "Plan")
        self.garden.type("Beds and paths", Keys.ENTER)
        self.garden.drag((DIG, SECOND), (DIG + 2 * DAY, SECOND))
        self.shoot("two_plans")
        for chart in self.house, self.garden:
            chart.click((700, 300))  # which takes away the marks
        pictures = self.house.picture(), self.garden.picture()

        self.browser.get("about:blank")
        self.stop()
        self.serve()
        self.assertTrue((self.house.picture(), self.garden.picture()) == pictures)

    def test_what_is_under_way_while_the_server_restarts_arrives(self):
        self.serve()
        house = self.house
        house.mouse((DIG, SECOND), "down", (DIG + 2 * DAY, SECOND))
        self.restart()
        house.mouse("up")
        self.assertIn("Dig;2027-03-10", self.saved())

        twice = "down", "up", "down", "up"
        house.mouse((NAME, SECOND), *twice)
        house.type("Funda")
        self.restart()
        house.type("ment", Keys.ENTER)
        self.assertIn("Fundament;2027-03-10", self.saved())

        house.click((NAME, FIRST))
        self.restart()
        house.mouse((NAME, FIRST), *twice)
        self.assertEqual(house.element("editor").get_property("value"), "Plan")
        self.assertEqual(house.messages(), [])
        self.browser.get("about:blank")
        self.browser.get_log("browser")  # the page may have asked something meanwhile

    def test_a_disk_that_was_full_gets_all_changes(self):
        self.serve()

        def limit_files(size):
            resource.prlimit(self.process.pid, resource.RLIMIT_FSIZE, (size, -1))

        warning = self.browser.find_element("id", "unsaved")
        limit_files(0)
        self.house.mouse((NAME, SECOND), "down", "up", "down", "up")
        self.house.type("Fundament", Keys.ENTER)
        self.assertEqual(self.house.messages(), [])
        self.assertEqual(warning.text, UNSAVED)
        self.assertNotIn("Fundament", self.saved())
        limit_files(-1)
        self.house.wait(lambda: not warning.is_displayed())  # the page asks every three seconds
        self.assertIn("Fundament", self.saved())

    def test_only_its_own_pages_see_and_change_the_plans(self):
        self.start()
        host = urllib.parse.urlsplit(self.url).netloc
        elsewhere = "elsewhere.example:" + self.port  # a name that leads here
        for method, name, origin, status in [
                ("POST", host, host, 200), ("POST", host, elsewhere, 403), ("POST", host, "", 403),
                ("POST", elsewhere, elsewhere, 403), ("GET", elsewhere, "", 403),
                ("GET", host, "", 200)]:
            connection = http.client.HTTPConnection(host)
            self.addCleanup(connection.close)
            path, body = ("/chart/house", "gantt.cmd=paint") if method == "POST" else ("/", None)
            connection.request(method, path, body, {
                "Host": name, "Content-Type": "application/x-www-form-urlencoded",
                **({"Origin": "http://" + origin} if origin else {})})
            self.assertEqual(connection.getresponse().status, status, (method, name, origin))

    def test_a_finger_moves_the_page_where_the_chart_has_ended(self):
        self.resize(1000, 500, touch=True)
        self.addCleanup(self.resize, 1000, 500)
        self.serve()

        def swiped():  # again where a busy machine made a rest of it
            self.house.finger((600, 350), (600, 320), (600, 250), (600, 150))
            return self.browser.execute_script("return scrollY") > 50

        self.house.wait(swiped)


if __name__ == "__main__":
    unittest.main()
