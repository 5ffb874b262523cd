/*
 * Sorts the user's quests into lists for the pages, and answers questions about their progress and
 * tasks. Load reads the progress entries and claimed ids from the profile and looks up their
 * definitions. The functions in QuestsUtils keep no quest state of their own: those that need the
 * user read the current one on each call. Task descriptions and links share one path, in which
 * GetTaskTypeFromString turns the task's type name into an enum value and GetTaskKind finds the
 * table entry with its text, parameter and link.
 */
#include "quests/quests_model.h"

#include <algorithm>

#include "data/quest_tasks.h"
#include "data/user.h"
#include "services/deep_linker.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Db::TaskType;

// Starts from empty lists, so it can be called again whenever the user's data has changed. The
// entries point to quest definitions in that data, so they must not be used after those
// definitions are gone.
void QuestsModel::Load() {
  *this = {};
  const Usr::User& user = Player();
  // Quests without a definition and quests of other types are left out without an error.
  auto addQuest = [&](const std::string& id, std::vector<int> progress, Quests& mainQuests, Quests& dailyQuests) {
    const Db::QuestDefinition* quest = user.Data.Quests.Find(id);
    if (quest && quest->QuestType == "Static") mainQuests.push_back({quest, std::move(progress)});
    else if (quest && quest->QuestType == "Daily") dailyQuests.push_back({quest, std::move(progress)});
  };
  for (const auto& progress : user.Profile.QuestProgress.Progress)
    addQuest(progress.Id, progress.TaskProgress, ActiveMainQuests, ActiveDailyQuests);
  // Claimed quests get an empty progress list, which the rest of the code reads as 0. Their state
  // must therefore be checked with IsQuestClaimed, not worked out from the progress.
  for (const std::string& id : user.Profile.QuestProgress.Claimed)
    addQuest(id, {}, ClaimedMainQuests, ClaimedDailyQuests);
  SortMainQuests();
}

void QuestsModel::SortMainQuests() {
  // Puts the quests closest to completion first: 3 of 4 (0.75) comes before 1 of 2 (0.5). The sort
  // is stable, so quests with the same ratio keep their order from the profile.
  std::ranges::stable_sort(ActiveMainQuests, std::greater(), QuestsUtils::GetQuestProgressRatio);
}

namespace QuestsUtils {

namespace {

// What a task's parameter refers to.
enum class ParamType { Literal, Faction, Class, Rarity, Card, Spell, Chest, Mission };

// One entry of the task table. The defaults let an entry stop after its text, in which case it has
// no token and no link but HasShowBtn is true. An empty Text marks an unknown task type.
struct TaskKind {
  std::string_view Text;
  std::string_view TextWithParam;  // Used if the task has a parameter. Empty if the text is the same.
  std::string_view Token = "";     // The token in the text that is replaced by the parameter.
  ParamType Param = ParamType::Literal;
  std::string_view Link = "";
  bool HasShowBtn = true;
};

// The returned reference points to static data, so callers can keep it.
const TaskKind& GetTaskKind(TaskType type) {
  using enum TaskType;
  constexpr std::string_view coins = "vyx://openshop?category=coins", gems = "vyx://openshop?category=gems",
                             offers = "vyx://openshop?category=offers", chests = "vyx://openshop?category=chests",
                             profile = "vyx://openprofile", arena = "vyx://openarena", party = "vyx://openparty",
                             clan = "vyx://openclan", facebook = "vyx://facebooklogin",
                             event = "vyx://openliveopsevent";
  // In an entry, {} stands for ParamType::Literal, which works because Literal is the first
  // enumerator and must stay so. For example, leveledUp uses "LEVELED_UP" without a parameter.
  // With the parameter "5" it uses "LEVELED_UP_TO_LEVEL" and replaces the token "level" with 5.
  static const std::pair<TaskType, TaskKind> kinds[] = {
      {gotSoft, {"GOT_SOFT_NEW", "", "", {}, coins, false}},
      {gotHard, {"GOT_HARD_NEW", "", "", {}, gems}},
      {spentSoft, {"SPENT_SOFT_NEW", "", "", {}, offers}},
      {spentHard, {"SPENT_HARD_NEW", "", "", {}, chests}},
      {boughtHard, {"BOUGHT_HARD", "", "", {}, gems}},
      {leveledUp, {"LEVELED_UP", "LEVELED_UP_TO_LEVEL", "level", {}, profile}},
      {wonMissionPVP, {"WON_MISSION_PVP_NEW", "", "", {}, arena}},
      {wonMissionPVE, {"WON_MISSION_PVE_NEW", "WON_MISSION_PVE_PARAM", "mission", ParamType::Mission, "", false}},
      {killedMinionInFaction, {"KILLED_MINION_IN_FACTION_NEW", "", "faction", ParamType::Faction, "", false}},
      {killedMinionRanged, {"KILLED_MINION_RANGED_NEW", "", "", {}, "", false}},
      {killedMinion, {"KILLED_MINION_NEW", "KILLED_MINION_NAME_NEW", "hero", ParamType::Card, "", false}},
      {killedMinionType, {"KILLED_MINION_TYPE_NEW", "", "type", ParamType::Class, "", false}},
      {gotMinionWithRarity, {"GOT_MINION_WITH_RARITY_NEW", "", "rarity", ParamType::Rarity, chests}},
      {gotMinion, {"GOT_MINION_NEW", "", "", {}, chests}},
      {changedPartySize, {"CHANGED_PARTY_SIZE", "", "count", {}, party}},
      {minionLeveledUp, {"MINION_LEVELED_UP_NEW", "MINION_LEVELED_UP_TO_LEVEL", "level", {}, party}},
      {playMissionPVP, {"PLAY_MISSION_PVP", "", "", {}, arena}},
      {gotMinionType, {"GOT_MINION_TYPE_NEW", "", "type", ParamType::Class, chests}},
      {facebookLogin, {"FACEBOOK_LOGIN", "", "", {}, facebook}},
      {findFacebookFriends, {"FIND_FACEBOOK_FRIENDS", "", "", {}, facebook}},
      {setNick, {"SET_NICK", "", "", {}, "", false}},
      {claimedFreeChest, {"CLAIMED_FREE_CHEST_NEW", "", "", {}, chests}},
      {wonTrophies, {"WON_TROPHIES_NEW", "", "", {}, arena}},
      {requestCard, {"REQUEST_CARD_NEW", "", "", {}, clan}},
      {donateCard, {"DONATE_CARD_NEW", "", "", {}, clan}},
      {useSpell, {"USE_ANYSPELL_NEW", "USE_SPELL_NEW", "spellName", ParamType::Spell, party}},
      {leveledMinionFromFaction, {"FACTION_MINION_LEVEL_UP", "", "faction", ParamType::Faction, party}},
      {reachedTrophiesArena, {"REACH_TROPHIES", "", "", {}, arena}},
      {joinClan, {"JOIN_CLAN", "", "", {}, clan}},
      {getClanChest, {"GET_CLAN_CHEST", "", "", {}, clan}},
      {participateInEvent, {"PARTICIPATE_IN_EVENT", "", "", {}, event}},
      {customizeSummoner, {"CUSTOMIZE_SUMMONER", "", "", {}, profile}},
      {evolveMinion, {"EVOLVE_MINION", "", "", {}, party}},
      {winSnakeMathcesInRow, {"WIN_SNAKE_IN_ROW"}},
      {collectFreeItems, {"COLLECT_FREE_ITEMS", "", "", {}, offers}},
      {finishSnakeChapters, {"FINISH_MAP_CHAPTERS", "FINISH_MAP_CHAPTER_X", "value"}},
      {donateCardsOfRarity, {"DONATE_RARITY_CARDS", "", "rarity", ParamType::Rarity, clan}},
      {reachArenaLeagueX, {"REACH_ARENA_LEAGUE", "", "league", {}, arena}},
      {openChestOnSnake, {"OPEN_CHEST_ON_MAP", "", "type", ParamType::Chest}},
      {openChestInArena, {"OPEN_ANYCHEST_IN_ARENA", "OPEN_CHEST_IN_ARENA", "type", ParamType::Chest, arena}},
      {watchAds, {"WATCH_ADS"}},
      {winMatchWithCommon, {"WIN_MATCH_WITH_COMMON_MINIONS", "", "amount"}},
      {winMatchWithRare, {"WIN_MATCH_WITH_RARE_MINIONS", "", "amount"}},
      {winMatchWithEpic, {"WIN_MATCH_WITH_EPIC_MINIONS", "", "amount"}},
      {winMatchWithLegendary, {"WIN_MATCH_WITH_LEGENDARY_MINIONS", "", "amount"}},
      {winMatchWithUltimate, {"WIN_MATCH_WITH_ULTIMATE_MINIONS", "", "amount"}},
      {finishMission, {"FINISH_MISSION", "", "value", ParamType::Mission}},
      {friendInvite, {"SHARE_MESSAGE"}},
  };
  // Used for types that aren't in the table, such as TaskType::none. Its empty text and link give
  // such a task an empty description and no link.
  static const TaskKind unknown;
  const auto* entry = std::ranges::find(kinds, type, &std::pair<TaskType, TaskKind>::first);
  return entry == std::end(kinds) ? unknown : entry->second;
}

// Turns a task's raw parameter into the text that players see.
std::string GetParamText(ParamType type, const std::string& param) {
  const Db::Data& data = Player().Data;
  switch (type) {
    case ParamType::Faction: return TextUtils::GetUnitFaction(param);
    case ParamType::Class: return TextUtils::GetUnitClass(param);
    case ParamType::Rarity: return TextUtils::GetUnitRarity(param);
    // For a card that isn't in the database, the parameter itself is passed on as the name.
    case ParamType::Card: return TextUtils::GetUnitName(data.Units.Contains(param) ? data.Units[param].Name : param);
    case ParamType::Spell: return TextUtils::GetSpellName(param);
    case ParamType::Chest: return TextUtils::GetChestType(param);
    case ParamType::Mission:
      // The number on the map. For missions that aren't on the map, GetMissionNumber returns 0, so use their order.
      return std::to_string(std::max(data.Missions[param].Order, data.Utils.GetMissionNumber(param)));
    // A literal parameter, such as a level, needs no translation and is returned unchanged below.
    case ParamType::Literal: break;
  }
  return param;
}

}  // namespace

// Counts the same two quest types that Load puts into its lists. The definition is looked up with
// Find first, because IsQuestCompleted reads it without a check.
int GetCompletedQuestsCount() {
  const Usr::User& user = Player();
  return int(std::ranges::count_if(user.Profile.QuestProgress.Progress, [&](const auto& progress) {
    const Db::QuestDefinition* quest = user.Data.Quests.Find(progress.Id);
    return quest && (quest->QuestType == "Static" || quest->QuestType == "Daily") && IsQuestCompleted(progress.Id);
  }));
}

// True as soon as one quest of this type in the progress list is completed, even if others of the
// same type aren't.
bool IsQuestTypeCompleted(std::string_view type) {
  const Usr::User& user = Player();
  return std::ranges::any_of(user.Profile.QuestProgress.Progress, [&](const auto& progress) {
    const Db::QuestDefinition* quest = user.Data.Quests.Find(progress.Id);
    return quest && quest->QuestType == type && IsQuestCompleted(progress.Id);
  });
}

// Every task must reach its count, and a task without an entry counts as 0. With counts 3 and 1
// and progress {3}, the second task has 0 of 1, so the quest isn't completed. A quest without
// tasks is completed even if it has no progress entry.
bool IsQuestCompleted(std::string_view questKey) {
  const Usr::User& user = Player();
  const auto* progress = user.GetQuestProgress(questKey);
  const std::vector<Db::QuestDefinition::TaskDefinition>& tasks = user.Data.Quests[questKey].Tasks;
  for (size_t i = 0; i < tasks.size(); i++) {
    int doneCount = progress && i < progress->TaskProgress.size() ? progress->TaskProgress[i] : 0;
    if (doneCount < tasks[i].Count) return false;
  }
  return true;
}

bool IsQuestClaimed(std::string_view questId) {
  const std::vector<std::string>& claimedIds = Player().Profile.QuestProgress.Claimed;
  return std::ranges::find(claimedIds, questId) != claimedIds.end();
}

// Looks at the first task alone, the same one whose progress the rows show. The ratio isn't
// capped, so 6 of 4 gives 1.5 and sorts before a quest at exactly 1. A count of 0 is treated as 1
// to avoid dividing by zero.
float GetQuestProgressRatio(const QuestsModel::QuestProgress& quest) {
  if (quest.Progress.empty() || quest.Def->Tasks.empty()) return 0;
  return float(quest.Progress[0]) / float(std::max(quest.Def->Tasks[0].Count, 1));
}

// Used both to sort the daily quests and as an index into the reward images. Other strings,
// including an empty one, give 0, so the result stays within 0 to 2.
int GetDifficultyIndex(std::string_view difficulty) {
  if (difficulty == "Hard") return 2;
  if (difficulty == "Normal") return 1;
  return 0;
}

// The position of the name is used as the enum value, which requires the names to be listed in the
// order of their values, from 0 and without gaps. An unknown name gives TaskType::none instead of
// an error.
TaskType GetTaskTypeFromString(std::string_view taskTypeString) {
  auto names = EnumNames(TaskType::none);
  auto name = std::ranges::find(names, taskTypeString);
  return name == names.end() ? TaskType::none : static_cast<TaskType>(name - names.begin());
}

// Picks the text key for the task, fills in its tokens and translates it. For leveledUp with the
// parameter "5", the key is "STR_QUEST_TASK_LEVELED_UP_TO_LEVEL", "level" becomes 5 and "value"
// becomes the task's count.
TaskDescription GetTaskDescription(const Task& task) {
  TaskType type = GetTaskTypeFromString(task.Type);
  const TaskKind& kind = GetTaskKind(type);
  if (kind.Text.empty()) return {};
  std::string_view textKey = kind.Text;
  // Both conditions are needed: a task can lack a parameter, and some kinds use the same text with
  // and without one.
  if (!task.Param.empty() && !kind.TextWithParam.empty()) textKey = kind.TextWithParam;
  // This task counts ranged opponents if its parameter is "true", and all other opponents if it is "false".
  if (type == TaskType::killedMinionRanged && task.Param != "true") textKey = "KILLED_MINION_CLOSE_COMBAT_NEW";

  auto highlight = [](const std::string& value) { return "<color=#FFCA11FF>" + value + "</color>"; };
  Lib::Res::TextManager::Tokens tokens;
  if (!task.Param.empty() && !kind.Token.empty())
    tokens.emplace_back(kind.Token, highlight(GetParamText(kind.Param, task.Param)));
  // "value" normally stands for the count, but kinds such as finishSnakeChapters use it for their
  // parameter. With the parameter "4", "value" is 4 and the count must not be added under the same
  // name. Without a parameter, it is the count.
  bool hasValueToken = kind.Token == "value" && !task.Param.empty();  // This token was added above.
  if (!hasValueToken) tokens.emplace_back("value", highlight(TextUtils::GetNumberWithSpacing(task.Count)));
  return {Lib::Ui::Translate("STR_QUEST_TASK_" + std::string(textKey), tokens), kind.HasShowBtn};
}

// Both checks matter: gotSoft has a link but no button, while watchAds allows a button but has no
// link. The quest window uses the result to decide whether to show BtnGo.
bool HasTaskLink(const Task& task) {
  const TaskKind& kind = GetTaskKind(GetTaskTypeFromString(task.Type));
  return kind.HasShowBtn && !kind.Link.empty();
}

// Does nothing for a task without a link. HasShowBtn isn't checked here, so callers that must
// respect it have to ask HasTaskLink first, as the quest window does.
void GoToQuestTask(const Task& task) {
  const TaskKind& kind = GetTaskKind(GetTaskTypeFromString(task.Type));
  if (!kind.Link.empty()) Game().DeepLinker->LinkTo(kind.Link);
}

}  // namespace QuestsUtils

}  // namespace App::Ui
