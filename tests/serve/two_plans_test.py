"""Two charts in one page keep their own plans, also when their server ends."""

import http.client
import os
import subprocess
import tempfile
import unittest
import urllib.parse

from selenium.webdriver.common.keys import Keys

from browser import BrowserTest, Chart
from server import free_port

FIRST, SECOND = 63, 93  # rows


class TwoPlans(BrowserTest):
    def serve(self):
        command = [os.environ["TWO_PLANS"], str(free_port())]
        self.process = subprocess.Popen(command, cwd=self.folder, stdout=subprocess.PIPE, text=True)
        self.addCleanup(self.process.communicate)
        self.addCleanup(self.process.kill)
        self.addCleanup(self.browser.get, "about:blank")  # first: the page may still ask something
        self.open(self.process.stdout.readline().split()[-1])
        for chart in self.house, self.garden:
            chart.settle()

    def test_each_plan_is_there_after_a_restart(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = folder.name
        self.resize(1000, 980)
        self.house, self.garden = (Chart(self.browser, name) for name in ("house", "garden"))
        self.serve()
        editor = self.house.element("editor")
        self.house.mouse((100, SECOND), "down", "up", "down", "up")
        self.assertEqual(editor.get_property("value"), "Dig")
        self.house.type("Fundament für Süd", Keys.ENTER)
        self.garden.type(Keys.TAB, Keys.DOWN, Keys.F2)
        self.assertEqual(self.garden.element("editor").get_property("value"), "Plan")
        self.garden.type("Beds and paths", Keys.ENTER)
        self.garden.drag((465, FIRST), (487, FIRST))
        self.shoot("two_plans")
        for chart in self.house, self.garden:
            chart.click((700, 300))  # which takes away the marks
        pictures = self.house.picture(), self.garden.picture()

        self.browser.get("about:blank")
        self.process.kill()
        self.serve()
        self.assertTrue((self.house.picture(), self.garden.picture()) == pictures)

        # Over plain http, browsers other than those of this machine send no Sec-Fetch-Site.
        host = urllib.parse.urlsplit(self.browser.current_url).netloc
        for origin, status in (f"http://{host}", 200), ("http://elsewhere.example", 403):
            connection = http.client.HTTPConnection(host)
            self.addCleanup(connection.close)
            connection.request("POST", "/chart/house", "gantt.cmd=paint&gantt.seen=", {
                "Content-Type": "application/x-www-form-urlencoded", "Origin": origin})
            self.assertEqual(connection.getresponse().status, status)

    def test_a_finger_moves_the_page_where_the_chart_has_ended(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = folder.name
        self.resize(1000, 500, touch=True)
        self.addCleanup(self.resize, 1000, 500)
        self.house, self.garden = (Chart(self.browser, name) for name in ("house", "garden"))
        self.serve()

        def swiped():  # again where a busy machine made a rest of it
            self.house.finger((600, 350), (600, 320), (600, 250), (600, 150))
            return self.browser.execute_script("return scrollY") > 50

        self.house.wait(swiped)


if __name__ == "__main__":
    unittest.main()
