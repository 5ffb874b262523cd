#pragma once

#include <string>

#include "base/json.h"

// Puts together one document from all .json files in a folder and below, each of which is a part of it, so that many
// people can write on it. Objects in several files become one, lists follow each other in the order of the files'
// names, and anything else that two files say is an Error.
Json JoinFolder(const std::string& folder);
