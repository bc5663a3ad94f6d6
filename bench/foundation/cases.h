#pragma once

void benchArchives();
void benchDates();
