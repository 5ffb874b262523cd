#pragma once

#include <memory>

#include "tutorial/kv_tutorial.h"

// The content of the tutorial lessons. Related lessons share a source file.
namespace App::Tut::Lessons {

using LessonFactory = std::unique_ptr<Part>(const Db::TutorialStep& step);

// Battles.
LessonFactory OneMission;              // Explains the first battle.
LessonFactory Lightning, ManualSkill;  // Explain how to aim spells and skills.
LessonFactory Swipe, Zoom;             // Explain how to move the camera.

// Lead the player to the first mission, from the map or from the lobby's home page.
LessonFactory FirstMission, LandingFirstMission;
LessonFactory PvpMapIntroduction;  // Introduces battles against other players on the map.
LessonFactory PortalIntroduction;  // Explains the portal to the second league.
LessonFactory LandingArena, ArenaUnlocked;

// Cards.
LessonFactory ChangeUnit, ChangeUnitReminder, UpgradeUnit;

LessonFactory ShopFreeChest, ShopFreeItems;
LessonFactory NewQuests, NewQuestsCompleted;

// The player's profile, clans, notifications and ratings.
LessonFactory ClanUnlocked, Customisation, PlayerName, PushNotifications, RateApp;

}  // namespace App::Tut::Lessons
