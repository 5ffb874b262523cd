#include "tests/battle/skills/fight.h"
