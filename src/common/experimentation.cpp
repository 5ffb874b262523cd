/*
 * Looks a flag up by name; an empty name never passes.
 */
#include "common/experimentation.h"

bool App::Experimentation::Passes(std::string_view feature) const {
  const bool* isEnabled = feature.empty() ? nullptr : Data.Find(feature);
  return isEnabled && *isEnabled;
}
