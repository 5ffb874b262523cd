#pragma once

#include <memory>

#include "tutorial/kv_tutorial.h"

// What happens in each lesson. A lesson that points at a screen stands with others of that screen.
namespace App::Tut::Lessons {

using Lesson = std::unique_ptr<Part>(const Db::TutorialStep& step);

// Fights.
Lesson OneMission;              // The first battle explains itself.
Lesson Lightning, ManualSkill;  // Spells and skills want an aim.
Lesson Swipe, Zoom;             // One can look around.

// The way into the first mission, from the map or from the lobby's first page.
Lesson FirstMission, LandingFirstMission;
Lesson PvpMapIntroduction;  // Other players on the map.
Lesson PortalIntroduction;  // The way out of the first league.
Lesson LandingArena, ArenaUnlocked;

// Cards.
Lesson ChangeUnit, ChangeUnitReminder, UpgradeUnit;

Lesson ShopFreeChest, ShopFreeItems;
Lesson NewQuests, NewQuestsCompleted;

// The player and others.
Lesson ClanUnlocked, Customisation, PlayerName, PushNotifications, RateApp;

}  // namespace App::Tut::Lessons
