#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/dictionary.h"
#include "data/mission_records.h"
#include "tutorial/part.h"

namespace Lib::Ui {
struct UiContext;
}

// Creates the tutorial lessons from the TutorialFlow table in the game database.
namespace App::Tut {

struct TutorialDef {
  Lib::DbDictionary<std::string, std::unique_ptr<Part>> Parts;  // By ID. Earlier lessons have priority.
  // Groups of consecutive lessons whose progress is saved together.
  std::vector<std::vector<std::string>> JoinedParts;
};

namespace KvTutorial {
TutorialDef Create(Lib::Ui::UiContext& context);
}

namespace TutorialFactory {
// Returns null if the ID is unknown or the row is invalid.
std::unique_ptr<Part> CreateTutPart(const Db::TutorialStep& step);
}  // namespace TutorialFactory

}  // namespace App::Tut
