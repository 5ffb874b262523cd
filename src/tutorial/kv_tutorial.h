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

// The game's lessons, as the rows of the game database's TutorialFlow want them.
namespace App::Tut {

struct TutorialDef {
  Lib::DbDictionary<std::string, std::unique_ptr<Part>> Parts;  // The earlier ones are tried first.
  std::vector<std::vector<std::string>> JoinedParts;  // Lessons that follow each other, and are saved together.
};

namespace KvTutorial {
TutorialDef Create(Lib::Ui::UiContext& context);
}

namespace TutorialFactory {
// None for an unknown id, or a row that makes no sense.
std::unique_ptr<Part> CreateTutPart(const Db::TutorialStep& step);
}  // namespace TutorialFactory

}  // namespace App::Tut
