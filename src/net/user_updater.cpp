#include "net/user_updater.h"

#include "net/session.h"

namespace App::Net {

using namespace Usr::Data;

namespace {

struct Consents {
  Lib::DbDictionary<std::string, bool> Services;
  FIELDS(Required("services", Services))
};

// Removes cards that this game database doesn't contain. The server may have got new ones since the game was started.
void RemoveUnknown(CardTeams& cards, const Db::Data& data) {
  for (const CardInfo& card : cards.OwnedCards.Items()) {
    if (!data.Units.Contains(card.Id)) cards.OwnedCards.Remove(card.Id);
  }
  for (Team& team : cards.Teams)
    std::erase_if(team, [&](const auto& slot) { return !data.Units.Contains(slot.second); });
}

}  // namespace

UserUpdater::UserUpdater(Session& session) : session(session), user(*session.UserProfile) {}

void UserUpdater::UpdateFrom(JsonView userProfile, JsonView matchProfile) {
  struct Step {
    std::string_view Section;
    void (UserUpdater::*Update)(JsonView section);
  };
  static constexpr Step steps[] = {
      {"privacypolicy", &UserUpdater::UpdateConsentSettings},
      {"progress", &UserUpdater::UpdateProgress},
      {"property", &UserUpdater::UpdateProperty},
      {"units", &UserUpdater::UpdateUnits},
      {"visual", &UserUpdater::UpdateVisual},
      {"info", &UserUpdater::UpdateInfo},
      {"questprogress", &UserUpdater::UpdateQuestProgress},
      {"analyticsdata", &UserUpdater::UpdateAnalyticsData},
      {"inbox", &UserUpdater::UpdateInbox},
      {"offers", &UserUpdater::UpdateOffers},
      {"liveopsevents", &UserUpdater::UpdateLiveOpsEvents},
      {"tutorialparts", &UserUpdater::UpdateTutorial},
  };
  auto apply = [&](std::string_view name, JsonView section, auto update) {
    if (section.IsNull()) return;
    try {
      (this->*update)(section);
    } catch (JsonError& error) {
      error.PrependPath(name);
      throw;
    }
  };
  for (const Step& step : steps) apply(step.Section, userProfile[step.Section], step.Update);
  user.BazzarOffers = {};
  apply("matchProfile", matchProfile, &UserUpdater::UpdateFromMatchProfile);
}

template <class Record>
Record UserUpdater::Read(JsonView section, Record start) const {
  ReadRecord(start, section, {.IsCaseSensitive = true, .ClockOffset = session.TimeOffset()});
  return start;
}

void UserUpdater::UpdateConsentSettings(JsonView section) {
  session.Consent.settings = Read<Consents>(section).Services;
}

void UserUpdater::UpdateProgress(JsonView section) {
  user.Progress = Read<Progress>(section);
  if (session.Data) user.Progress.UpdateMapProgress(*session.Data);
}

void UserUpdater::UpdateProperty(JsonView section) {
  // If the section doesn't contain the chest slots, they stay as they are.
  static_cast<PlayerProperty&>(user) = Read(section, PlayerProperty{.ChestSlots = user.ChestSlots});
  if (session.User) session.User->Events.OnCurrencyChanged();
}

void UserUpdater::UpdateUnits(JsonView section) {
  CardTeams cards = Read<CardTeams>(section);
  if (session.Data) {
    RemoveUnknown(cards, *session.Data);
    cards.SetUnitDefinitions(*session.Data);
  }
  std::vector<std::string> added;
  std::string leveledUp, givenAway;
  for (const auto& [id, card] : cards.OwnedCards) {
    const CardInfo* old = user.Cards.OwnedCards.Find(id);
    if (!old || card.Count > old->Count) added.push_back(id);
    if (old && card.Level > old->Level) leveledUp = id;
    else if (old && card.Count < old->Count) givenAway = id;
  }
  user.Cards = std::move(cards);
  if (!session.User) return;
  if (!added.empty()) session.User->Events.OnUnitsAdded(added);
  if (!leveledUp.empty()) session.User->Events.OnUnitLeveledUp(leveledUp);
  if (!givenAway.empty()) session.User->Events.OnUnitUpdated(givenAway);
}

void UserUpdater::UpdateVisual(JsonView section) {
  user.Customization = Read<CustomizationConfig>(section);
  if (session.User) session.User->Events.OnVisualChanged();
}

void UserUpdater::UpdateInfo(JsonView section) {
  int level = user.Level;
  int xp = user.CurrentXp;
  static_cast<PlayerInfo&>(user) = Read<PlayerInfo>(section);
  if (!session.User) return;
  if (level != 0 && user.Level > level) session.User->Events.OnLeveledUp(user.Level);
  if (user.CurrentXp != xp) session.User->Events.OnXpChanged(user.CurrentXp);
}

void UserUpdater::UpdateQuestProgress(JsonView section) {
  user.QuestProgress = Read<QuestProgress>(section);
  if (session.Data) user.QuestProgress.RemoveUnknown(*session.Data);
  if (session.User) session.User->Events.OnQuestProgressUpdated();
}

void UserUpdater::UpdateAnalyticsData(JsonView section) { user.AnalyticsData = Read<AnalyticsData>(section); }

void UserUpdater::UpdateInbox(JsonView section) {
  TypeOf<UserInbox>().Read(&user.Inbox, section, {.ClockOffset = session.TimeOffset()});
  if (session.User) session.User->Events.OnInboxUpdated();
}

void UserUpdater::UpdateOffers(JsonView section) { user.Offers = Read<Offers>(section); }

void UserUpdater::UpdateLiveOpsEvents(JsonView section) {
  static_cast<PlayerEvents&>(user) = Read<PlayerEvents>(section);
  if (session.User) session.User->Events.OnLiveOpsUpdated();
}

void UserUpdater::UpdateTutorial(JsonView section) {
  user.Tutorial.Clear();
  for (auto& [part, isDone] : Read<PlayerTutorial>(section).Tutorial) {
    // The ids start with an upper-case letter in the game database, but are sent with a lower-case one.
    std::string id = part;
    if (!id.empty() && id[0] >= 'a' && id[0] <= 'z') id[0] -= 'a' - 'A';
    user.Tutorial.Set(id, isDone);
  }
}

void UserUpdater::UpdateFromMatchProfile(JsonView section) {
  auto match = Read<MatchProfile>(section);
  user.Trophies = std::move(match.Trophies);
  if (session.User) session.User->Events.OnTrophiesChanged();
  match.Trophies = std::move(user.Trophies);
  static_cast<MatchProfile&>(user) = std::move(match);
}

}  // namespace App::Net
