#pragma once

#include <string>

#include "engine/canvas/text_field.h"

namespace App::Ui {

// Codes are often copied from a letter, and bring blanks along that nobody sees, of whatever kind letters have.
inline std::string TypedCode(const Engine::TextField& field) {
  std::string code = field.Value();
  std::erase_if(code, [](char letter) { return letter <= ' ' || letter > '~'; });
  return code;
}

}  // namespace App::Ui
