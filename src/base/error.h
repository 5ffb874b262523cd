#pragma once

#include <stdexcept>
#include <string>

// Any failure. The message names what failed and what was expected.
class Error : public std::runtime_error {
public:
  using std::runtime_error::runtime_error;
};
