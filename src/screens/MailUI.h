#pragma once
#include "src/screens/Screens.h"

/// What the kingdom has sent: mails that bring something, and notices to read.
Screen makeMailUI();
