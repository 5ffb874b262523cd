#include "net/user_updater.h"

#include "net/session.h"

namespace App::Net {

using namespace Usr::Data;

namespace {

struct Consents {
  Lib::DbDictionary<std::string, bool> Services;
  FIELDS(Required("services", Services))
};

// Removes cards that aren't in the loaded game database. A server update may have added new cards since the game was
// started.
void RemoveUnknown(CardTeams& cards, const Db::Data& data) {
  for (const CardInfo& card : cards.OwnedCards.Items()) {
    if (!data.Units.Contains(card.Id)) cards.OwnedCards.Remove(card.Id);
  }
  for (Team& team : cards.Teams)
    std::erase_if(team, [&](const auto& slot) { return !data.Units.Contains(slot.second); });
}

}  // namespace

UserUpdater::UserUpdater(Session& session) : session(session), profile(*session.UserProfile) {}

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
  auto updateSection = [&](std::string_view name, JsonView section, auto update) {
    if (section.IsNull()) return;
    try {
      (this->*update)(section);
    } catch (JsonError& error) {
      error.PrependPath(name);
      throw;
    }
  };
  for (const Step& step : steps) updateSection(step.Section, userProfile[step.Section], step.Update);
  profile.BazzarOffers = {};  // The server doesn't send these.
  updateSection("matchProfile", matchProfile, &UserUpdater::UpdateFromMatchProfile);
}

template <class Record>
Record UserUpdater::ReadSection(JsonView section, Record record) const {
  ReadRecord(record, section, {.IsCaseSensitive = true, .ClockOffset = session.TimeOffset()});
  return record;
}

void UserUpdater::UpdateConsentSettings(JsonView section) {
  session.Consent.settings = ReadSection<Consents>(section).Services;
}

void UserUpdater::UpdateProgress(JsonView section) {
  profile.Progress = ReadSection<Progress>(section);
  if (session.Data) profile.Progress.UpdateMapProgress(*session.Data);
}

void UserUpdater::UpdateProperty(JsonView section) {
  // If the section doesn't contain the chest slots, they stay as they are.
  PlayerProperty& property = profile;  // The part of the profile that this section contains.
  property = ReadSection(section, PlayerProperty{.ChestSlots = property.ChestSlots});
  if (session.User) session.User->Events.OnCurrencyChanged();
}

void UserUpdater::UpdateUnits(JsonView section) {
  CardTeams cards = ReadSection<CardTeams>(section);
  if (session.Data) {
    RemoveUnknown(cards, *session.Data);
    cards.SetUnitDefinitions(*session.Data);
  }
  std::vector<std::string> addedIds;
  std::string leveledUpId, donatedId;
  for (const auto& [id, card] : cards.OwnedCards) {
    const CardInfo* oldCard = profile.Cards.OwnedCards.Find(id);
    if (!oldCard || card.Count > oldCard->Count) addedIds.push_back(id);
    if (oldCard && card.Level > oldCard->Level) leveledUpId = id;
    // Apart from level-ups, only donations use up copies.
    else if (oldCard && card.Count < oldCard->Count) donatedId = id;
  }
  profile.Cards = std::move(cards);
  if (!session.User) return;
  if (!addedIds.empty()) session.User->Events.OnUnitsAdded(addedIds);
  if (!leveledUpId.empty()) session.User->Events.OnUnitLeveledUp(leveledUpId);
  if (!donatedId.empty()) session.User->Events.OnUnitUpdated(donatedId);
}

void UserUpdater::UpdateVisual(JsonView section) {
  profile.Customization = ReadSection<CustomizationConfig>(section);
  if (session.User) session.User->Events.OnVisualChanged();
}

void UserUpdater::UpdateInfo(JsonView section) {
  int oldLevel = profile.Level;
  int oldXp = profile.CurrentXp;
  PlayerInfo& info = profile;  // The part of the profile that this section contains.
  info = ReadSection<PlayerInfo>(section);
  if (!session.User) return;
  // The level is 0 until the server has sent it for the first time, which isn't a level-up.
  if (oldLevel != 0 && profile.Level > oldLevel) session.User->Events.OnLeveledUp(profile.Level);
  if (profile.CurrentXp != oldXp) session.User->Events.OnXpChanged(profile.CurrentXp);
}

void UserUpdater::UpdateQuestProgress(JsonView section) {
  profile.QuestProgress = ReadSection<QuestProgress>(section);
  if (session.Data) profile.QuestProgress.RemoveUnknown(*session.Data);
  if (session.User) session.User->Events.OnQuestProgressUpdated();
}

void UserUpdater::UpdateAnalyticsData(JsonView section) { profile.AnalyticsData = ReadSection<AnalyticsData>(section); }

void UserUpdater::UpdateInbox(JsonView section) {
  TypeOf<UserInbox>().Read(&profile.Inbox, section, {.ClockOffset = session.TimeOffset()});
  if (session.User) session.User->Events.OnInboxUpdated();
}

void UserUpdater::UpdateOffers(JsonView section) { profile.Offers = ReadSection<Offers>(section); }

void UserUpdater::UpdateLiveOpsEvents(JsonView section) {
  PlayerEvents& events = profile;  // The part of the profile that this section contains.
  events = ReadSection<PlayerEvents>(section);
  if (session.User) session.User->Events.OnLiveOpsUpdated();
}

void UserUpdater::UpdateTutorial(JsonView section) {
  profile.Tutorial.Clear();
  for (auto& [part, isDone] : ReadSection<PlayerTutorial>(section).Tutorial) {
    // The ids start with an upper-case letter in the game database, but are sent with a lower-case one.
    std::string id = part;
    if (!id.empty() && id[0] >= 'a' && id[0] <= 'z') id[0] -= 'a' - 'A';
    profile.Tutorial.Set(id, isDone);
  }
}

void UserUpdater::UpdateFromMatchProfile(JsonView section) {
  auto newValues = ReadSection<MatchProfile>(section);
  profile.Trophies = newValues.Trophies;
  // The handlers still see the old values of the other members, such as the leagues.
  if (session.User) session.User->Events.OnTrophiesChanged();
  MatchProfile& matchProfile = profile;
  matchProfile = std::move(newValues);
}

}  // namespace App::Net
