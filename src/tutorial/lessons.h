#pragma once

#include <memory>

#include "tutorial/kv_tutorial.h"

// What happens in each lesson. A lesson that points at a screen stands with others of that screen.
namespace App::Tut::Lessons {

using LessonFactory = std::unique_ptr<Part>(const Db::TutorialStep& step);

// Fights.
LessonFactory OneMission;              // The first battle explains itself.
LessonFactory Lightning, ManualSkill;  // Spells and skills want an aim.
LessonFactory Swipe, Zoom;             // One can look around.

// The way into the first mission, from the map or from the lobby's first page.
LessonFactory FirstMission, LandingFirstMission;
LessonFactory PvpMapIntroduction;  // Other players on the map.
LessonFactory PortalIntroduction;  // The way out of the first league.
LessonFactory LandingArena, ArenaUnlocked;

// Cards.
LessonFactory ChangeUnit, ChangeUnitReminder, UpgradeUnit;

LessonFactory ShopFreeChest, ShopFreeItems;
LessonFactory NewQuests, NewQuestsCompleted;

// The player and others.
LessonFactory ClanUnlocked, Customisation, PlayerName, PushNotifications, RateApp;

}  // namespace App::Tut::Lessons
