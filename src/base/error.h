#pragma once

#include <stdexcept>
#include <string>

// Thrown for any failure. The message says what failed and what was expected.
class Error : public std::runtime_error {
public:
  using std::runtime_error::runtime_error;
};
