#pragma once

#include "net/account_actions.h"
#include "net/battle_actions.h"
#include "net/card_actions.h"
#include "net/clan_actions.h"
#include "net/event_actions.h"
#include "net/leaderboard_actions.h"
#include "net/shop_actions.h"
