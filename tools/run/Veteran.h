#pragma once
#include "base/Std.h"

/// Makes the newest account of the servers in this folder one of somebody who has played for a year, and has
/// won so many levels with all stars. Who has another taste has another team with other equipment, and some
/// hard levels. The servers must not run.
void makeVeteran(const std::filesystem::path& servers, int levels, int taste = 0);
