#pragma once

#include <memory>

#include "tutorial/kv_tutorial.h"

// What happens in each lesson. A lesson that points at a screen stands with others of that screen.
namespace App::Tut::Lessons {

std::unique_ptr<Part> OneMission(Lib::Ui::UiContext& context, const Db::TutorialStep& step);  // The first battle explains itself.

}  // namespace App::Tut::Lessons
