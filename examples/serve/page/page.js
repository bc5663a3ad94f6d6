import {GanttChart} from "./gantt/gantt.js";

const [plan, modes, elements] =
    ["plan", "modes", "elements"].map((id) => document.getElementById(id));
const buttons = document.querySelectorAll("header button, header select");

const chart = new GanttChart(plan, {url: "chart", mode: "select", label: "A new workshop"});

for (const button of modes.children) {
  button.onclick = () => {
    chart.mode = button.value;
    for (const one of modes.children) one.ariaPressed = one == button;
  };
}
for (const button of document.querySelectorAll("#dialogs button")) {
  button.onclick = () => chart.request({button: button.value});
}
elements.onchange = () => {
  chart.request({button: elements.value});
  elements.value = "";
};

// Not while a text is being typed.
plan.addEventListener("keydown", (event) => {
  const isOnChart = event.composedPath()[0].role == "application";
  if (event.key == "Delete" && isOnChart) chart.request({button: "delete"});
});

// A dialog wants to be closed first.
plan.addEventListener("gantt-change", ({detail}) => {
  for (const button of buttons) button.disabled = "dialog" in detail;
});
