#pragma once

#include <stdexcept>
#include <string>

// What went wrong, in words that name the thing and what was expected of it.
class Error : public std::runtime_error {
public:
  using std::runtime_error::runtime_error;
};
