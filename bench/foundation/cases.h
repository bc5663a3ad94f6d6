/*
 * The entry points of the foundation benchmarks, which its main calls in turn.
 */
#pragma once

void benchArchives();
void benchDates();
void benchAxes();
void benchDictionaries();
