#pragma once

void benchArchives();
