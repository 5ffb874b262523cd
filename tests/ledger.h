#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "base/files.h"

// A ledger is a text in which each line is something that happens, and below it, indented, stands all that it changes.
// `play` does what a line says and tells what that has changed. Where it's no longer what the ledger says, the test names
// both and writes down a new ledger, to be read and then copied. Lines that begin with # are for people.
inline void CheckLedger(const std::string& file, const std::string& proposal,
                        const std::function<std::string(const std::string& line)>& play) {
  std::string text = IOUtils::LoadText(file), fresh;
  std::vector<std::string> lines;
  for (size_t start = 0, end; start < text.size(); start = end + 1)
    lines.push_back(text.substr(start, (end = std::min(text.find('\n', start), text.size())) - start));

  for (size_t i = 0; i < lines.size();) {
    int number = int(i) + 1;
    const std::string& line = lines[i++];
    fresh += line + "\n";
    if (line.empty() || line.starts_with('#')) continue;
    std::string known, found;
    for (; i < lines.size() && lines[i].starts_with("  "); i++) known += lines[i] + "\n";
    std::string changes = play(line);
    constexpr size_t width = 118;
    for (std::string_view left = changes; !left.empty();) {
      size_t end = std::min(left.find('\n'), left.size());
      if (end > width) end = std::min(left.rfind(' ', width), end);
      found.append("  ").append(left.substr(0, end)).append("\n");
      left.remove_prefix(std::min(left.size(), end + 1));
    }
    fresh += found;
    if (found == known) continue;
    ADD_FAILURE_AT(file.c_str(), number) << line << "\nshould come to\n" << known << "and comes to\n" << found;
  }
  if (fresh == text) return;
  IOUtils::Save(fresh, proposal);
  ADD_FAILURE() << "Once somebody has read this and all of it is meant:\ncp " << proposal << " " << file;
}
