#pragma once

#include "base/json.h"

namespace App::Usr::Data {
struct UserProfile;
}

namespace App::Net {

class Session;

// Updates the profile from the server's replies. A reply contains complete sections of the profile, which are updated
// one after the other. Most updates immediately notify the screens, at which point the sections that follow still have
// their old content.
class UserUpdater {
public:
  explicit UserUpdater(Session& session);

  // If a section is invalid, throws a JsonError with the path of the invalid member.
  void UpdateFrom(JsonView userProfile, JsonView matchProfile);

private:
  void UpdateConsentSettings(JsonView section);
  void UpdateProgress(JsonView section);
  void UpdateProperty(JsonView section);
  void UpdateUnits(JsonView section);
  void UpdateVisual(JsonView section);
  void UpdateInfo(JsonView section);
  void UpdateQuestProgress(JsonView section);
  void UpdateAnalyticsData(JsonView section);
  void UpdateInbox(JsonView section);
  void UpdateOffers(JsonView section);
  void UpdateLiveOpsEvents(JsonView section);
  void UpdateTutorial(JsonView section);
  void UpdateFromMatchProfile(JsonView section);

  template <class Record>
  Record ReadSection(JsonView section, Record initial = {}) const;

  Session& session;
  Usr::Data::UserProfile& profile;
};

}  // namespace App::Net
