#pragma once
#include "base/Std.h"

/// Makes the newest account of the servers in this folder one of somebody who has played for a year, and has
/// won so many levels with all stars. The servers must not run.
void makeVeteran(const std::filesystem::path& servers, int levels);
