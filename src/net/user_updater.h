#pragma once

#include "base/json.h"

namespace App::Usr::Data {
struct UserProfile;
}

namespace App::Net {

class Session;

// Writes into the profile what the server's replies say of it. A reply carries whole sections; each replaces the old
// one and tells the screens at once, while later sections still stand as they were.
class UserUpdater {
public:
  explicit UserUpdater(Session& session);

  void UpdateFrom(JsonView userProfile, JsonView matchProfile);  // An error names the section and the member.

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
  Record Read(JsonView section, Record start = {}) const;

  Session& session;
  Usr::Data::UserProfile& user;
};

}  // namespace App::Net
