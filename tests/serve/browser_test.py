"""A person works with the workshop plan in Chromium. Screenshots go to the folder SCREENSHOTS."""

import os
import tempfile
import unittest
from datetime import datetime, timedelta

from selenium.webdriver.common.action_chains import ActionChains
from selenium.webdriver.common.actions.wheel_input import ScrollOrigin
from selenium.webdriver.common.by import By
from selenium.webdriver.common.keys import Keys

from browser import BrowserTest, Chart, load_tests  # noqa: F401
from server import Server, free_port
from slow_network import SlowNetwork

WIDTH, HEIGHT = 1440, 720
TOP = 44  # of the chart in the page
NAME = 150  # a place in the first column
DAY = 11


def row(number):
    return 63 + 30 * number


def march(day):
    """Days beyond the 31st lie in April."""
    return round(DIAGRAM + (6.5 + day) * DAY)


DIAGRAM = 424
SURVEY, PLANS, PERMIT, SHELL = (row(number) for number in (1, 2, 3, 4))


class Page(BrowserTest):
    def setUp(self):
        self.server = Server()  # a new one: an address gets only some of a server's seats
        self.addCleanup(self.server.stop)
        self.addCleanup(self.browser.get, "about:blank")
        self.chart = Chart(self.browser, "plan")
        self.enter(WIDTH, HEIGHT)

    def enter(self, width, height, url=None, **screen):
        """The height is that with a tool bar of one row."""
        self.resize(width, height, **screen)
        self.open(url or self.server.url)
        top = self.browser.execute_script("return document.querySelector('header')?.offsetHeight")
        self.assertIsNotNone(top, "There is another page: " + self.browser.page_source[:1000])
        self.resize(width, height + top - TOP, **screen)
        self.chart.wait(lambda: self.chart.box.rect["height"] == height - TOP)
        self.chart.settle()

    def choose(self, button):
        self.browser.find_element(By.CSS_SELECTOR, f"button[value={button}]").click()
        self.chart.settle()

    def name_in(self, y):
        return self.chart.tooltip((NAME, y)).split("\n")[0]

    def dates_in(self, y):
        return self.chart.tooltip((NAME, y)).split("\n")[1]

    def world_view(self):
        return next((pane for pane in self.chart.reply()["panes"] if pane["id"] == 17), None)


    def test_a_bar_is_moved_and_resized_with_a_phantom(self):
        chart = self.chart
        self.assertEqual(chart.tooltip((march(24), PERMIT)),
                         "Get the permit\n22 Mar 2027 to 27 Mar 2027")
        self.shoot("page_tooltip")
        phantom = chart.element("phantom")
        chart.mouse((march(24), PERMIT), "down", (march(31), PERMIT))
        self.assertTrue(phantom.is_displayed())
        self.assertAlmostEqual(phantom.rect["x"], march(28.5), delta=3)
        self.assertEqual(chart.element("tooltip").text, "29 Mar 27 – 03 Apr 27")
        self.shoot("page")
        chart.mouse("up")
        self.assertFalse(phantom.is_displayed())
        self.assertEqual(self.dates_in(PERMIT), "29 Mar 2027 to 03 Apr 2027")

        end = march(17.5) - 3
        chart.cursor_at((end, PLANS), "e-resize")
        chart.mouse("down", (end + 22, PLANS + 40))
        self.assertAlmostEqual(phantom.rect["width"], 11 * DAY, delta=3)
        self.assertAlmostEqual(phantom.rect["y"] + phantom.rect["height"] / 2, TOP + PLANS, delta=3)
        chart.mouse("up")
        self.assertEqual(self.dates_in(PLANS), "09 Mar 2027 to 20 Mar 2027")

    def test_the_chart_scrolls_under_a_drag(self):
        chart = self.chart
        self.enter(900, 420)

        def scrolled(vertical):
            return next(bar["position"] for bar in chart.reply()["scrollBars"]
                        if bar["pane"] == 6 and bar["vertical"] == vertical)

        self.choose("link")
        chart.mouse((march(3), SURVEY), "down", (march(10), 255))
        chart.wait(lambda: scrolled(vertical=True) > 60)
        self.shoot("page_long_link")
        chart.mouse("up")
        chart.type(Keys.PAGE_UP)

        self.choose("select")
        chart.mouse((march(24), PERMIT), "down", (885, PERMIT))
        chart.wait(lambda: scrolled(vertical=False) > 0)
        self.shoot("page_drag")
        chart.mouse("up")
        way = 885 + scrolled(vertical=False) - march(24)
        start = datetime(2027, 3, 22) + timedelta(round(way / DAY))
        found = datetime.strptime(self.dates_in(PERMIT).split(" to ")[0], "%d %b %Y")
        self.assertLess(abs(found - start), timedelta(3))  # it begins on a work day

    def test_escape_or_the_way_back_undoes_a_drag(self):
        chart = self.chart
        before = chart.picture()
        chart.mouse((march(24), PERMIT), "down", (march(31), PERMIT))
        chart.type(Keys.ESCAPE)
        self.assertFalse(chart.element("phantom").is_displayed())
        chart.mouse("up")
        self.assertTrue(chart.picture() == before)
        chart.mouse((march(24), PERMIT), "down", (march(31), PERMIT))
        chart.mouse((march(24), PERMIT), "up")
        self.assertTrue(chart.picture() == before)

    def test_keys_move_the_selection(self):
        chart = self.chart
        unmarked = chart.picture()
        chart.click((march(24), PERMIT))
        marked = chart.picture()
        self.assertTrue(marked != unmarked)
        chart.click((march(12), PLANS))
        self.assertTrue(chart.picture() != marked)
        chart.type(Keys.DOWN)
        self.assertTrue(chart.picture() == marked)
        chart.type(Keys.DELETE)
        self.assertEqual(chart.element("status").get_property("textContent"), "")
        self.assertEqual(self.name_in(PERMIT), "Shell")

    def test_links_and_bars_are_made_and_deleted(self):
        chart = self.chart
        self.choose("link")
        before = chart.picture()
        chart.mouse((march(3), SURVEY), "down", (march(24), PERMIT))
        self.assertTrue(chart.element("line").is_displayed())
        chart.mouse("up")
        self.assertTrue(chart.picture() != before)
        self.shoot("page_link")
        linked = chart.picture()
        self.choose("unlink")
        chart.click((march(27.5), PERMIT))
        self.assertTrue(chart.picture() != linked)

        self.choose("delete")
        chart.click((march(12), PLANS))
        self.assertEqual(self.name_in(PLANS), "Get the permit")
        self.choose("create")
        chart.drag((march(7.5), row(13)), (march(12.5), row(13)))
        self.assertEqual(chart.tooltip((march(10), row(13))), "08 Mar 2027 to 13 Mar 2027")

    def test_the_keyboard_alone_edits_a_plan(self):
        chart = self.chart
        editor = chart.element("editor")
        self.browser.find_element(By.ID, "elements").send_keys(Keys.TAB, Keys.TAB)
        chart.type(Keys.DOWN, Keys.DOWN, Keys.DOWN)
        self.assertEqual(chart.element("status").get_property("textContent"),
                         "Draw the plans, 09 Mar 27, 18 Mar 27, 100")
        chart.type(Keys.F2)
        self.assertEqual(editor.get_property("value"), "Draw the plans")
        chart.type("Sketch", Keys.ENTER, Keys.DOWN, Keys.F4)
        chart.wait(chart.element("calendar").is_displayed)
        self.shoot("page_calendar")
        chart.type(Keys.ESCAPE, Keys.F4, Keys.RIGHT, Keys.DOWN, Keys.ENTER)
        self.assertFalse(chart.element("calendar").is_displayed())
        self.assertEqual(self.name_in(PLANS), "Sketch")
        self.assertEqual(self.dates_in(PERMIT), "30 Mar 2027 to 06 Apr 2027")
        chart.type(Keys.F4)
        chart.wait(chart.element("calendar").is_displayed)
        chart.type(Keys.RIGHT, Keys.PAGE_DOWN, Keys.ENTER)
        self.assertEqual(self.dates_in(PERMIT)[:11], "30 Apr 2027")

    def test_a_refused_text_stays_in_its_field_to_be_mended(self):
        chart, start = self.chart, (230, PLANS)
        chart.mouse(start, "down", "up", "down", "up")
        for key in Keys.ENTER, Keys.TAB:
            chart.type("31 Feb 27", key)
            self.assertEqual(chart.messages(), ['Date/time "31 Feb 27" includes a wrong day.'])
            chart.type(Keys.BACKSPACE * 9)
        chart.type("10 Mar 27", Keys.ENTER)
        self.assertEqual(chart.messages(), [])
        self.assertEqual(self.dates_in(PLANS)[:11], "10 Mar 2027")

    def test_nobody_overwrites_what_has_changed_while_his_text_was_not_stored(self):
        chart = self.chart
        for refused, other, text in [("31 Feb 27", "12 Mar 27", "10 Mar 27"),
                                     ("lost", "15 Mar 27", "11 Mar 27")]:
            chart.mouse((230, PLANS), "down", "up", "down", "up")
            cell = chart.reply()["editor"]["cell"]
            if refused == "lost":
                self.browser.execute_script("""
                    window.plain = fetch;
                    window.fetch = async () => { throw new TypeError("lost"); };""")
            chart.type(refused, Keys.ENTER)
            self.browser.execute_async_script("""
                const [cell, value, answer] = arguments;
                window.fetch = window.plain ?? fetch;
                const fields = {"gantt.cmd": "refresh", "gantt.cell": cell, "gantt.value": value};
                fetch("chart", {method: "POST", body: new URLSearchParams(fields)}).then(answer);
                """, cell, other)
            chart.reply()
            chart.type(Keys.BACKSPACE * 9, text, Keys.ENTER)
            self.assertEqual(chart.messages(), [f"“{text}” was not stored, as the cell has been "
                                                f"changed to “{other}” meanwhile."])
            chart.type(Keys.ENTER)
            self.assertEqual(chart.messages(), [])
            self.assertEqual(self.dates_in(PLANS)[:6], text[:6])

    def test_who_goes_on_elsewhere_leaves_what_a_colleague_has_written(self):
        chart = self.chart
        chart.mouse((230, PLANS), "down", "up", "down", "up")
        self.browser.execute_async_script("""
            const [cell, answer] = arguments;
            const fields = {"gantt.cmd": "refresh", "gantt.cell": cell, "gantt.value": "12 Mar 27"};
            fetch("chart", {method: "POST", body: new URLSearchParams(fields)}).then(answer);
            """, chart.reply()["editor"]["cell"])
        chart.type("10 Mar 27", Keys.ENTER)
        told = chart.messages()
        chart.click((NAME, SURVEY))
        self.assertEqual(self.dates_in(PLANS)[:6], "12 Mar")
        self.assertEqual(chart.messages(), told)

    def test_a_page_may_be_mirrored_and_enlarge_its_parts(self):
        chart = self.chart
        self.browser.execute_script("document.documentElement.dir = 'rtl'; "
                                    "arguments[0].style.zoom = 1.5", chart.box)
        width = "return arguments[0].shadowRoot.querySelector('canvas').width"
        chart.wait(lambda: self.browser.execute_script(width, chart.box) == WIDTH)  # it is sharp
        chart.mouse((345, int(1.5 * PLANS)), "down", "up", "down", "up")
        chart.type(Keys.F4)
        chart.wait(chart.element("calendar").is_displayed)
        field, calendar = (
            self.browser.execute_script("return arguments[0].getBoundingClientRect()", part)
            for part in (chart.element("editor"), chart.element("calendar")))
        self.assertAlmostEqual(calendar["right"], field["right"], delta=1)
        self.assertAlmostEqual(calendar["top"], field["bottom"], delta=1)

    def test_what_is_typed_before_the_editor_opens_is_for_it(self):
        chart = self.chart
        chart.click((NAME, SURVEY))
        chart.type(Keys.ESCAPE, Keys.DOWN, Keys.F2, "Ske", "x", Keys.BACKSPACE, "tch")
        self.assertEqual(chart.element("editor").get_property("value"), "Sketch")
        chart.type(Keys.ENTER)
        self.assertEqual(self.name_in(PLANS), "Sketch")
        chart.type(Keys.DOWN, "Ask", Keys.ENTER)
        self.assertEqual(self.name_in(PERMIT), "Ask")

        # A click on a bar only marks its task, and the reply takes its time.
        self.browser.execute_script("""
            const plain = fetch;
            window.fetch = async (...request) => {
              await new Promise((resolve) => setTimeout(resolve, 500));
              return plain(...request);
            };""")

        def click_and_type(x, y, *keys):
            at_once = ActionChains(self.browser, duration=0)
            at_once.move_to_element_with_offset(
                chart.box, x - WIDTH // 2, y - (HEIGHT - TOP) // 2)
            at_once.click().send_keys(*keys).perform()
            chart.settle()

        click_and_type(march(28), row(5), "Buy")
        chart.type(" it", Keys.ENTER)
        self.assertEqual(self.name_in(row(5)), "Buy it")
        click_and_type(march(3), SURVEY, Keys.DOWN, "Draw", Keys.ENTER)
        self.assertEqual(self.name_in(PLANS), "Draw")

    def test_a_group_collapses(self):
        chart = self.chart
        chart.click((10, row(0)))
        self.assertEqual(self.name_in(row(1)), "Shell")
        chart.click((march(24), row(0)))
        chart.type(Keys.DELETE)
        self.assertEqual(self.name_in(row(0)), "Shell")

    def test_groups_fold_as_fast_as_they_are_clicked(self):
        chart = self.chart
        for delay in 0, 0.075:
            road = SlowNetwork(delay)
            road.server_port = free_port()
            with Server("--port", str(road.server_port), "--origin", road.url) as server:
                self.enter(WIDTH, HEIGHT, server.url)
                for group in 0, 1, 2, 0, 4:  # the last two unfold again
                    chart.click((10, row(group)))
                names = [self.name_in(row(number)) for number in (3, 5, 10)]
                self.assertEqual(names, ["Get the permit", "Order timber", "Move in"])
                self.assertEqual(chart.messages(), [])
                self.browser.get("about:blank")

    def test_the_sash_is_moved(self):
        chart = self.chart
        chart.cursor_at((DIAGRAM - 3, 200), "col-resize")
        chart.drag((DIAGRAM - 3, 200), (260, 200))
        self.assertEqual(chart.tooltip((march(24) - 140, PERMIT)).split("\n")[0], "Get the permit")

    def test_bars_and_wheel_scroll(self):
        chart = self.chart
        self.enter(900, 420)
        before, over_diagram = chart.picture(), ScrollOrigin.from_viewport(600, 150)
        ActionChains(self.browser).scroll_from_origin(over_diagram, 0, 65).perform()
        chart.wait(lambda: chart.picture() != before)
        self.assertEqual(self.name_in(row(0)), "Draw the plans")
        chart.drag((895, 120), (895, 370))
        self.assertEqual(self.name_in(245), "Move in")
        chart.click((895, 50))
        self.assertNotEqual(self.name_in(245), "Move in")
        chart.type(Keys.PAGE_DOWN)
        self.assertEqual(self.name_in(245), "Move in")
        chart.type(Keys.PAGE_UP)
        self.shoot("page_small")
        chart.drag((500, 267), (890, 267))
        self.assertEqual(chart.tooltip((420, row(4))).split("\n")[0], "Shell")

    def test_the_wheel_turns_beside_whoever_is_typing(self):
        chart = self.chart
        self.enter(900, 420)

        def turn_wheel(pixels):
            before = chart.picture()
            over_diagram = ScrollOrigin.from_viewport(600, 150)
            ActionChains(self.browser).scroll_from_origin(over_diagram, 0, pixels).perform()
            chart.wait(lambda: chart.picture() != before)

        chart.mouse((NAME, PLANS), "down", "up", "down", "up")
        chart.type("Sk")
        for pixels, text in (65, "e"), (600, "tch"), (-600, "es"):
            turn_wheel(pixels)
            chart.type(text)
        self.assertEqual(chart.element("editor").get_property("value"), "Sketches")
        self.shoot("page_wheel")
        turn_wheel(65)
        chart.type(Keys.ENTER)
        self.assertEqual(self.name_in(row(0)), "Sketches")

    def test_the_chart_follows_the_world_view(self):
        chart = self.chart
        self.enter(900, 420)
        self.choose("worldview")
        area = self.world_view()
        middle = (area["x"] + 130, area["y"] + 30)
        phantom = chart.element("phantom")
        chart.mouse(middle, "down", (middle[0], middle[1] + 50))
        self.assertTrue(phantom.is_displayed())
        self.shoot("page_world_view")
        chart.mouse("up")
        self.assertEqual(self.name_in(245), "Move in")

        chart.click((area["x"] + area["width"] - 10, area["y"] - 12))
        self.assertIsNone(self.world_view())

    def test_a_cell_is_edited(self):
        chart = self.chart
        editor, hostile = chart.element("editor"), '<img src=x onerror=alert(1)>"&'
        chart.mouse((NAME, PLANS), "down", "up", "down", "up")
        self.assertEqual(editor.get_property("value"), "Draw the plans")
        self.shoot("page_editor")
        chart.type(hostile, Keys.ENTER)
        self.assertFalse(editor.is_displayed())
        self.assertEqual(self.name_in(PLANS), hostile)

        chart.click((NAME, PLANS))
        self.assertEqual(editor.get_property("value"), hostile)
        chart.type("Unwanted", Keys.ESCAPE)
        self.assertEqual(self.name_in(PLANS), hostile)
        chart.click((NAME, PLANS))
        chart.type(Keys.TAB)
        self.assertEqual(editor.get_property("value"), "09 Mar 27")
        chart.type(Keys.ESCAPE)

        chart.mouse((230, PLANS), "down", "up", "down", "up")
        self.assertEqual(editor.get_property("scrollWidth"), editor.get_property("clientWidth"))
        self.shoot("page_date")
        chart.type("soon")
        chart.click((march(60), PLANS))
        self.assertEqual(len(chart.messages()), 1)
        self.assertEqual(self.dates_in(PLANS), "09 Mar 2027 to 18 Mar 2027")

    def test_what_is_typed_waits_while_the_page_changes(self):
        chart = self.chart
        editor = chart.element("editor")
        chart.mouse((NAME, PLANS), "down", "up", "down", "up")
        chart.type("Dra")
        self.resize(HEIGHT, WIDTH)
        chart.wait(lambda: chart.reply()["width"] == HEIGHT)
        self.assertEqual(editor.get_property("value"), "Dra")
        chart.type("w anew")
        chart.click((NAME, -4))  # beside the buttons
        self.assertEqual(self.name_in(PLANS), "Draw anew")

    def test_a_request_of_the_page_stores_what_is_typed_first(self):
        chart = self.chart
        chart.mouse((NAME, PLANS), "down", "up", "down", "up")
        chart.type("Sketch")
        self.browser.execute_script("arguments[0].ganttChart.request({button: 'about'})", chart.box)
        chart.settle()
        chart.type(Keys.ENTER)
        self.assertEqual(self.name_in(PLANS), "Sketch")

    def test_what_is_typed_outlives_the_chart_in_the_page(self):
        chart = self.chart
        chart.mouse((NAME, PLANS), "down", "up", "down", "up")
        self.browser.execute_cdp_cmd("Input.insertText", {"text": "Sketch\n"})  # of a spreadsheet
        self.assertEqual(chart.element("editor").get_property("value"), "Sketch")
        asks = self.browser.execute_async_script("""
            const [box, answer] = arguments, plain = fetch, asks = [];
            const leave = () => {
              asks.push(!dispatchEvent(new Event("beforeunload", {cancelable: true})));
            };
            window.fetch = async (...request) => {
              const reply = await plain(...request);
              if (request[1].body.has("gantt.value")) answer(asks);
              return reply;
            };
            leave();
            box.ganttChart.refresh();
            const enter = new KeyboardEvent("keydown", {key: "Enter"});
            box.shadowRoot.querySelector(".editor").dispatchEvent(enter);
            leave();  // the text waits for the picture
            box.ganttChart.destroy();""", chart.box)
        self.assertEqual(asks, [True, True])
        self.browser.get(self.server.url)
        chart.settle()
        self.assertEqual(self.name_in(PLANS), "Sketch")

    def test_a_text_whose_reply_is_lost_is_stored_once_and_where_it_was_typed(self):
        chart = self.chart

        def lose_replies(how):
            self.browser.execute_script("""
                window.plain ??= fetch;
                let count = 0;
                window.fetch = async (...request) => {
                  const reply = await plain(...request);
                  if (%s) throw new TypeError("lost");
                  return reply;
                };""" % how)

        lose_replies("++count % 2")
        chart.mouse((NAME, PLANS), "down", "up", "down", "up")
        chart.type("Sketch", Keys.TAB, "2027-03-10", Keys.ENTER)
        chart.mouse((NAME, PERMIT), "down", "up", "down", "up")
        self.assertEqual(chart.messages(), [])
        lose_replies("true")
        chart.type("Ask", Keys.TAB)
        self.assertEqual(chart.messages(), ["The server can't be reached."])
        lose_replies("false")
        chart.type(" twice", Keys.ENTER)
        self.assertEqual(chart.messages(), [])
        self.assertEqual(chart.tooltip((NAME, PLANS)), "Sketch\n10 Mar 2027 to 19 Mar 2027")
        self.assertEqual(chart.tooltip((NAME, PERMIT)), "Ask twice\n22 Mar 2027 to 27 Mar 2027")

    def test_a_reply_that_never_comes_is_asked_for_again(self):
        chart = self.chart
        self.browser.execute_script("""
            const plain = fetch, wait = setTimeout;
            window.setTimeout = (action, delay) => wait(action, delay == 30000 ? 3000 : delay);
            window.fetch = async (...request) => {
              const reply = await plain(...request);
              if (request[1].body.get("gantt.cmd") != "mouselup") return reply;
              window.fetch = plain;
              return new Promise(() => {});
            };""")
        chart.drag((march(24), PERMIT), (march(31), PERMIT))
        self.assertEqual(chart.messages(), [])
        self.assertEqual(self.dates_in(PERMIT), "29 Mar 2027 to 03 Apr 2027")

    def test_a_message_goes_when_its_reason_has_gone(self):
        chart = self.chart
        for row, text, count in [(PLANS, "soon", 1), (PERMIT, "later", 2),
                                 (PLANS, "2027-03-10", 1)]:
            chart.mouse((230, row), "down", "up", "down", "up")
            chart.type(text, Keys.ENTER)
            self.assertEqual(len(chart.messages()), count)
        self.assertIn("later", chart.messages()[0])
        self.shoot("page_message")
        chart.type(Keys.ESCAPE)
        self.assertEqual(chart.messages(), [])

        self.addCleanup(self.unplug, False)
        self.unplug(True)
        for _ in range(2):
            chart.click((NAME, SURVEY))
            self.assertEqual(chart.messages(), ["The server can't be reached."])
        chart.type(Keys.ESCAPE)
        chart.click((NAME, SURVEY))
        self.assertEqual(chart.messages(), [], "it has been said")
        self.unplug(False)
        chart.click((NAME, SURVEY))
        self.leave_with_failed_requests()

    def test_keys_belong_to_who_has_the_focus(self):
        chart = self.chart
        dialog = self.browser.execute_script("""
            const dialog = document.body.appendChild(document.createElement("dialog"));
            dialog.style = "width: 1300px; height: 600px";
            arguments[0].style.height = "500px";
            dialog.append(arguments[0]);
            dialog.showModal();
            window.keys = [];
            for (const type of ["keydown", "keypress", "keyup"]) {
              document.addEventListener(type, (event) => keys.push(event.key));
            }
            return dialog;""", chart.box)
        chart.settle()
        chart.mouse((NAME, PLANS), "down", "up", "down", "up")
        chart.type("roof/walls", Keys.HOME, Keys.ENTER, Keys.DOWN, "/", Keys.ESCAPE)
        chart.mouse((march(24), PERMIT), "down", (march(31), PERMIT))
        chart.type(Keys.ESCAPE)
        chart.mouse("up")
        chart.mouse((230, PLANS), "down", "up", "down", "up")
        chart.type(Keys.F4)
        chart.element("calendar").find_element(By.CSS_SELECTOR, ".month span").click()
        chart.type(Keys.ESCAPE)
        self.assertTrue(chart.element("editor").is_displayed())
        chart.type(Keys.ESCAPE)
        self.assertEqual(self.browser.execute_script("return keys"), [])
        self.assertTrue(dialog.is_displayed())
        self.assertEqual(self.name_in(PLANS), "roof/walls")
        chart.type_with(Keys.CONTROL, "k")
        self.assertIn("k", self.browser.execute_script("return keys"))
        chart.type(Keys.ESCAPE)
        self.assertFalse(dialog.is_displayed())

    def test_late_replies_leave_the_focus_to_the_fields_of_the_page(self):
        chart = self.chart
        chart.click((NAME, PLANS))
        self.browser.execute_script("""
            const search = document.querySelector("header").appendChild(
                document.createElement("input"));
            search.id = "search";
            search.style = "position: fixed; left: 1200px; top: 8px";
            const plain = fetch;
            window.fetch = async (...request) => {
              await new Promise((resolve) => setTimeout(resolve, 400));
              return plain(...request);
            };""")
        search = self.browser.find_element(By.ID, "search")
        at_once = ActionChains(self.browser, duration=0)
        for x, click in [(NAME, at_once.click), (march(12), at_once.double_click)]:
            search.clear()
            at_once.move_to_element_with_offset(chart.box, x - WIDTH // 2,
                                                PLANS - (HEIGHT - TOP) // 2)
            click().click(search).send_keys("tiles").perform()
            chart.settle()
            chart.type(" for the bathroom", Keys.ENTER)
            self.assertEqual(search.get_property("value"), "tiles for the bathroom")
        self.assertIn("dialog", chart.reply())
        self.shoot("page_unfocused_dialog")
        chart.type(Keys.TAB, Keys.ESCAPE)  # now the dialog gets the keys
        self.assertEqual(self.name_in(PLANS), "Draw the plans")

    def test_who_types_before_the_reply_to_his_click_means_that_cell(self):
        chart = self.chart
        self.browser.execute_script("""
            const plain = fetch;
            window.fetch = async (...request) => {
              await new Promise((resolve) => setTimeout(resolve, 400));
              return plain(...request);
            };""")
        for ending in [lambda: at_once.send_keys(Keys.ENTER), lambda: at_once.send_keys(Keys.TAB),
                       lambda: at_once.move_by_offset(0, SHELL - PLANS).click()]:
            at_once = ActionChains(self.browser, duration=0)
            at_once.move_to_element_with_offset(chart.box, NAME - WIDTH // 2,
                                                PLANS - (HEIGHT - TOP) // 2).click()
            at_once.send_keys("Draft")
            ending()
            at_once.perform()
            chart.settle()
            self.assertEqual(chart.messages(), [])
            self.assertEqual(self.name_in(PLANS), "Draft")
            chart.mouse((NAME, PLANS), "down", "up", "down", "up")
            chart.type("Plans", Keys.ENTER)

    def test_a_frame_that_goes_has_stored_what_was_typed(self):
        chart = self.chart
        script = self.server.url.rstrip("/") + "/gantt/gantt.js"
        for text, start in [("Sketch", f"return import('{script}')"),
                            ("Draft", "return {GanttChart: top.Chart}")]:  # as portals do it
            self.browser.execute_script("""
                const [plan] = arguments, frame = document.createElement("iframe");
                window.Chart = plan.ganttChart.constructor;
                Object.assign(frame, {id: "frame", width: 1300, height: 600});
                frame.style = "position: fixed; inset: 0; border: 0";  // as the mouse counts
                plan.ganttChart.destroy();
                plan.replaceWith(frame);
                frame.contentDocument.body.innerHTML = "<div id=plan></div>";""", chart.box)
            self.browser.switch_to.frame("frame")
            self.browser.execute_script("""
                const {GanttChart} = await (async () => { %s })();
                const plan = document.getElementById("plan");
                new GanttChart(plan, {url: top.location.origin + "/chart"});
                """ % start)
            chart.settle()
            chart.mouse((NAME, PLANS), "down", "up", "down", "up")
            chart.type(text)
            self.browser.execute_script("arguments[0].ganttChart.refresh()", chart.box)
            self.browser.switch_to.default_content()
            self.browser.execute_script("document.getElementById('frame').remove()")
            self.browser.get(self.server.url)
            chart.settle()
            self.assertEqual(self.name_in(PLANS), text)

    def test_a_chart_works_wherever_a_page_puts_it(self):
        class HiddenChart(Chart):
            box = property(lambda self: self.browser.execute_script("return box"))

        self.browser.execute_script("""
            const [plan] = arguments, card = document.createElement("section");
            card.draggable = true;
            card.style = "position: relative; height: 600px; transform: scale(0.5)";
            window.box = document.createElement("div");
            box.style = "position: absolute; inset: 0";
            const {constructor: GanttChart} = plan.ganttChart;
            plan.ganttChart.destroy();
            plan.replaceWith(card);
            card.attachShadow({mode: "closed"}).append(box);
            new GanttChart(box, {url: "chart", mode: "select"});""", self.chart.box)
        chart = HiddenChart(self.browser, None)
        chart.settle()
        self.browser.execute_script("box.getRootNode().host.style.transform = 'none'")
        chart.wait(lambda: len(chart.picture().pixels) == 4 * WIDTH * 600)  # it is sharp

        chart.mouse((march(24), PERMIT), "down", (march(28), PERMIT), (march(31), PERMIT), "up")
        chart.click((NAME, PERMIT))
        self.assertIn("Get the permit, 29 Mar 27, 03 Apr 27", chart.reply()["marked"])
        chart.mouse((NAME, PLANS), "down", "up", "down", "up")
        chart.click((60, PLANS))  # into the text
        chart.type("new ", Keys.ENTER)
        self.assertRegex(chart.reply()["marked"], "^Draw .*new .*lans, ")

    def test_a_lost_reply_hides_nothing_that_was_done(self):
        chart = self.chart
        self.browser.execute_script("""
            const plain = fetch, headers = {"Content-Type": "text/html"};
            window.fetch = async (...request) => {
              const reply = await plain(...request);
              return request[1].body.get("gantt.cmd") != "mouselup" ? reply :
                  new Response("<h1>Bad gateway</h1>", {status: 502, headers});
            };""")
        chart.drag((march(24), PERMIT), (march(31), PERMIT))
        self.assertEqual(chart.messages(), ["The request has failed."])
        shown = chart.picture()
        chart.reply()
        self.assertTrue(chart.picture() == shown)
        self.assertEqual(self.dates_in(PERMIT), "29 Mar 2027 to 03 Apr 2027")

    def test_what_is_typed_while_the_network_fails_is_kept_or_told(self):
        chart = self.chart
        chart.mouse((NAME, PLANS), "down", "up", "down", "up")
        chart.type("Sketch")
        self.addCleanup(self.unplug, False)
        self.unplug(True)
        self.browser.execute_script("document.dispatchEvent(new Event('visibilitychange'))")
        chart.settle()
        self.assertEqual(chart.messages(), [])  # a laptop wakes up before its network does
        chart.type(Keys.ENTER)
        chart.wait_for_message("The server can't be reached.")
        self.unplug(False)
        chart.type(" anew", Keys.ENTER)
        self.assertEqual(self.name_in(PLANS), "Sketch anew")

        self.browser.execute_script("""
            const wait = setTimeout;  // he never pauses
            window.setTimeout = (action, delay) => delay == 1000 || wait(action, delay);""")
        self.unplug(True)
        chart.type(Keys.DOWN, Keys.F2, "Ske")
        self.unplug(False)
        chart.type("tch", Keys.ENTER)
        chart.wait_for_message("“Sketch” was not stored, as its cell had been closed.")
        self.assertEqual(self.name_in(PLANS), "Sketch anew")

        self.browser.execute_script("""
            const wait = setTimeout, plain = fetch;  // he pauses within a word
            window.setTimeout = (action, delay) => wait(action, delay == 1000 ? 0 : delay);
            const isBegun = new Promise((resolve) => window.fail = resolve);
            window.fetch = () => isBegun.then(() => { throw new TypeError("lost"); });
            window.recover = () => window.fetch = plain;""")
        ActionChains(self.browser).send_keys(Keys.DOWN, Keys.F2).perform()
        self.browser.execute_cdp_cmd("Input.imeSetComposition", {
            "text": "Ske", "selectionStart": 3, "selectionEnd": 3})
        self.browser.execute_script("fail()")
        chart.wait_for_message("The server can't be reached.")
        self.browser.execute_async_script("recover(); setTimeout(arguments[0], 100)")
        self.browser.execute_cdp_cmd("Input.insertText", {"text": "Sketch"})
        chart.wait_for_message("“Sketch” was not stored.")

        self.choose("nodes")
        chart.type(*[Keys.DOWN] * 5, Keys.F2)
        self.unplug(True)
        chart.compose("Draw")
        chart.wait_for_message("“Draw” was not stored.")
        self.unplug(False)
        self.leave_with_failed_requests()

    def test_a_finger_scrolls_taps_and_takes_up_what_it_rests_on(self):
        chart = self.chart
        self.enter(900, 420, touch=True)
        chart.finger((600, 230), (600, 200), (600, 140))
        before, y = chart.picture(), row(5) - 90
        chart.finger((NAME, y))
        self.assertTrue(chart.picture() != before)
        chart.finger((march(28), y), (march(31), y), (march(35), y), rest=0.6)
        edge = chart.reply()["splitters"][0]["x"]

        def is_moved():  # again where a busy machine made a swipe of it
            chart.finger((edge + 9, 300), (edge, 300), (edge - 91, 300), rest=0.6)
            return chart.reply()["splitters"][0]["x"] < edge - 50

        chart.wait(is_moved)
        self.resize(900, 420)
        self.assertEqual(chart.tooltip((NAME, y)), "Order timber\n29 Mar 2027 to 10 Apr 2027")

    def test_a_finger_moves_the_page_where_the_chart_has_come_to_its_end(self):
        chart = self.chart
        self.enter(900, 420, touch=True)
        self.addCleanup(self.resize, 900, 420)
        self.browser.execute_script("document.body.style.height = 'calc(100vh + 80px)'; "
                                    "arguments[0].style.flex = '0 0 376px'", chart.box)
        chart.settle()

        def places():
            position = next(bar for bar in chart.reply()["scrollBars"] if bar["vertical"])
            return position["position"], self.browser.execute_script("return scrollY")

        def swipe(start, end):
            chart.finger(*((600, y) for y in range(start, end, 20 if end > start else -20)))

        swipe(300, 60)
        position, page = places()
        self.assertTrue(position > 100 and page == 0)
        while places()[1] == 0:
            swipe(300, 60)
        end, page = places()
        self.assertTrue(end >= position and page > 50)
        swipe(100, 300)
        self.assertTrue(places()[0] < end and places()[1] == page)

    def test_a_second_click_never_deletes_what_has_moved_up(self):
        chart = self.chart
        self.choose("delete")

        def click_twice(first, second):
            """Before the first reply."""
            self.browser.execute_script("""
                const plain = fetch;
                const clicked = new Promise((resolve) => {
                  let count = 0;
                  addEventListener("pointerup", () => ++count == 2 && resolve());
                });
                window.fetch = async (...request) => {
                  await clicked;
                  window.fetch = plain;
                  return plain(...request);
                };""")
            chart.mouse(first, "down", "up", second, "down", "up")
            return [self.name_in(row(number)) for number in (1, 2, 3, 4)]

        plans, timber = (march(12), PLANS), (march(28), row(4))
        self.assertEqual(click_twice(plans, plans),
                         ["Survey the site", "Get the permit", "Shell", "Order timber"])
        self.assertEqual(chart.messages(), [])
        self.assertEqual(click_twice((march(3), SURVEY), timber),
                         ["Get the permit", "Shell", "Order timber", "Dig and pour"])
        self.assertEqual(chart.messages(),
                         ["Something else lies there by now, so nothing was done."])

    def test_a_sharp_screen_gets_more_pixels(self):
        self.enter(700, 400, ratio=2)
        self.assertEqual(self.browser.execute_script("""
            const canvas = arguments[0].shadowRoot.querySelector("canvas");
            return [canvas.width, canvas.height, canvas.clientWidth];""", self.chart.box),
                         [1400, 2 * (400 - TOP), 700])
        self.shoot("page_sharp")
        self.assertEqual(self.name_in(PERMIT), "Get the permit")

        self.resize(700, 400, ratio=1.1)  # the box begins between two pixels of the screen

        def is_aligned():
            top, canvas_top = self.browser.execute_script("""
                const canvas = arguments[0].shadowRoot.querySelector("canvas");
                return [arguments[0], canvas].map(
                    (part) => part.getBoundingClientRect().y * devicePixelRatio % 1);""",
                self.chart.box)
            return 0.1 < top < 0.9 and min(canvas_top, 1 - canvas_top) < 0.01

        self.chart.wait(is_aligned)

    def test_a_dialog_takes_all_input_until_it_is_closed(self):
        chart = self.chart
        before = chart.picture()
        self.choose("about")
        self.shoot("page_dialog")
        chart.drag((march(24), PERMIT), (march(31), PERMIT))
        self.browser.refresh()
        chart.settle()
        self.assertTrue(chart.picture() != before)
        chart.type(Keys.ENTER)
        self.assertTrue(chart.picture() == before)

        self.choose("about")
        self.resize(WIDTH - 60, HEIGHT)
        chart.type(Keys.ENTER)
        size = chart.box.rect
        chart.wait(lambda: len(chart.picture().pixels) == 4 * size["width"] * size["height"])
        self.resize(WIDTH, HEIGHT)
        chart.settle()

        self.choose("about")
        chart.click((820, 396))
        self.assertEqual(self.dates_in(PERMIT), "22 Mar 2027 to 27 Mar 2027")

        self.enter(700, 344)
        self.choose("nodes")
        chart.type(*[Keys.DOWN] * 7)
        stage = chart.element("chart")
        self.assertGreater(stage.get_property("scrollTop"), 0, "the cell is below the window")

    def test_dialogs_take_what_is_composed_and_pasted(self):
        chart = self.chart
        chart.click((NAME, SURVEY))
        self.choose("nodes")
        chart.type(*[Keys.DOWN] * 5, Keys.F2)
        chart.compose("仮名")
        self.browser.execute_script("""
            const plain = fetch;
            window.inputs = [];
            window.fetch = (...request) => {
              inputs.push(request[1].body.get("gantt.input"));
              return plain(...request);
            };""")
        for letter in "é b":
            chart.type(letter)
        inputs = self.browser.execute_script("return inputs.filter((input) => input != 'idle')")
        self.assertEqual(inputs, ["text"] * 3)  # more would lag behind the hand
        self.shoot("page_composed")
        for key in "acv":
            chart.type_with(Keys.CONTROL, key)
        chart.type_with(Keys.CONTROL, "v")
        chart.type(Keys.ENTER, Keys.ENTER)
        self.assertEqual(self.name_in(SURVEY), "仮名é b仮名é b")

    def test_a_finger_moves_and_uses_a_dialog_that_is_larger_than_the_screen(self):
        chart = self.chart
        self.enter(390, 420, touch=True)
        chart.finger((NAME, SURVEY))
        self.browser.execute_script("document.querySelector('button[value=nodes]').click()")
        chart.settle()
        chart.finger((300, 300), (300, 250), (300, 100))
        self.shoot("page_phone")
        chart.finger((310, 198))
        chart.finger((310, 198))
        chart.type("X")
        chart.finger((70, 349))
        self.resize(390, 420)
        self.assertRegex(self.name_in(SURVEY), "^Survey the (site)?X$")  # two taps may be slow

    def test_what_a_dialog_saves_is_downloaded(self):
        chart = self.chart
        with tempfile.TemporaryDirectory() as folder:
            self.browser.execute_cdp_cmd("Browser.setDownloadBehavior",
                                         {"behavior": "allow", "downloadPath": folder})
            for dialog, name, start in [("print", "Plän.pdf", b"%PDF"),
                                        ("export", "a.png", b"\x89PNG")]:
                self.choose(dialog)
                if dialog == "print":
                    chart.type(Keys.ENTER)
                    self.shoot("page_save")
                chart.type(name, Keys.ENTER)
                chart.wait(lambda: name in os.listdir(folder))
                with open(os.path.join(folder, name), "rb") as file:
                    self.assertEqual(file.read(4), start)

    def test_a_page_takes_over_a_file_of_its_server(self):
        name = self.browser.execute_async_script("""
            const [box, answer] = arguments, plain = fetch;
            window.fetch = async () => {
              window.fetch = plain;
              const headers = {"Content-Disposition": 'attachment; filename="50 %.csv"'};
              return new Response("1;Plan", {headers});
            };
            box.addEventListener("gantt-file", (event) => {
              event.preventDefault();
              answer(event.detail.name);
            });
            box.ganttChart.request({button: "csv"});""", self.chart.box)
        self.assertEqual(name, "50 %.csv")
        self.chart.settle()

    def test_each_tab_has_its_own_mode(self):
        chart = self.chart
        first = self.browser.current_window_handle
        self.browser.switch_to.new_window("tab")
        self.browser.get(self.server.url)
        chart.settle()
        self.choose("delete")
        self.browser.close()
        self.browser.switch_to.window(first)
        chart.click((march(12), PLANS))
        self.assertEqual(self.name_in(PLANS), "Draw the plans")

    def test_the_page_tells_when_the_visit_or_the_server_has_ended(self):
        chart = self.chart
        with Server() as server:
            self.enter(WIDTH, HEIGHT, server.url)
            chart.tooltip((NAME, SURVEY))
            self.browser.delete_all_cookies()
            chart.mouse((NAME, PLANS))
            chart.wait_for_message("The visit had ended. This is a fresh plan.")
            chart.settle()
            self.assertEqual(self.name_in(PERMIT), "Get the permit")
        chart.click((NAME, SURVEY))
        chart.wait_for_message("The server can't be reached.")
        self.leave_with_failed_requests()

    def test_a_page_that_was_only_read_goes_on_after_a_restart(self):
        chart, port = self.chart, str(free_port())
        with Server("--port", port) as server:
            self.enter(WIDTH, HEIGHT, server.url)
        with Server("--port", port):
            chart.click((NAME, SURVEY))
            chart.wait_for_message("The visit had ended. This is a fresh plan.")
            chart.settle()
            chart.click((10, row(0)))
            self.assertEqual(self.name_in(row(2)), "Order timber")
            self.leave_with_failed_requests()

    def test_nobody_has_to_wait_for_a_server_far_away(self):
        chart = self.chart
        road = SlowNetwork(0.15)
        road.server_port = free_port()
        with Server("--port", str(road.server_port), "--origin", road.url) as server:
            self.enter(WIDTH, HEIGHT, server.url)
            self.browser.execute_script("""
                window.busy = [];
                arguments[0].addEventListener("gantt-busy", ({detail}) => busy.push(detail.isBusy));
                """, chart.box)
            chart.mouse((NAME, PLANS), "down", "up", "down", "up")
            chart.type("Sketch", Keys.TAB, "2027-03-10", Keys.TAB, "2027-03-12", Keys.ENTER)
            self.assertEqual(chart.tooltip((NAME, PLANS)), "Sketch\n10 Mar 2027 to 12 Mar 2027")
            self.assertEqual(self.browser.execute_script("return busy"), [True, False] * 2)

    def test_a_page_that_looks_by_itself_tells_once_that_a_login_has_ended(self):
        chart = self.chart
        self.browser.execute_script("""
            const headers = {"Content-Type": "text/html"};
            window.fetch = async () => new Response("<h1>Log in</h1>", {headers});
            window.told = [];
            arguments[0].addEventListener("gantt-message", ({detail}) => told.push(detail.text));
            """, chart.box)
        for _ in range(3):
            self.browser.execute_script("arguments[0].ganttChart.refresh()", chart.box)
            chart.settle()
        self.assertEqual(self.browser.execute_script("return told"), ["The request has failed."])

    def test_a_browser_without_cookies_does_not_take_all_places(self):
        chart = self.chart
        self.browser.execute_script("""
            const plain = fetch;
            window.fetch = (route, options) => plain(route, {...options, credentials: "omit"});""")
        for _ in range(2):  # the first may be for a server that has been restarted
            chart.click((NAME, SURVEY))
        chart.wait_for_message(
            "The chart has ended, or this browser keeps no cookies. Please load the page again.")
        self.leave_with_failed_requests()


if __name__ == "__main__":
    unittest.main()
