#pragma once

void benchArchives();
void benchDates();
void benchDictionaries();
