/*
 * Declares the two groups of calendar measurements that the main program runs.
 */
#pragma once

void benchWorktime();
void benchScheduling();
