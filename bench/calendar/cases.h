#pragma once

void benchWorktime();
