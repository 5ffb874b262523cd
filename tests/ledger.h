#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "base/files.h"

// Returns the items of `list` that `other` doesn't contain.
inline std::string OnlyIn(std::string list, std::string other) {
  auto items = [](std::string& text) {
    for (size_t at; (at = text.find("\n    ")) != text.npos;) text.replace(at, 5, " ");
    for (size_t at; (at = text.find(", ")) != text.npos;) text.replace(at, 2, "\n  ");
    std::vector<std::string> items;
    for (size_t start = 0, end = 0; start < text.size(); start = end + 1) {
      end = std::min(text.find('\n', start), text.size());
      items.push_back(text.substr(start, end - start));
    }
    return items;
  };
  std::string onlyInList;
  std::vector<std::string> otherItems = items(other);
  for (const std::string& item : items(list)) {
    if (std::ranges::find(otherItems, item) == otherItems.end()) onlyInList += item + "\n";
  }
  return onlyInList;
}

// A ledger is a text file that records behaviour. Each line describes an action, and the indented lines below it list
// everything that changes. Lines that begin with # are comments.
//
// `play` performs the action and returns what has changed. If that differs from the ledger, the test fails with the
// differences and writes a new ledger to `proposal`. Check that file and then copy it.
inline void CheckLedger(const std::string& file, const std::string& proposal,
                        const std::function<std::string(const std::string& line)>& play) {
  std::string text = IOUtils::LoadText(file), newText;
  std::vector<std::string> lines;
  for (size_t start = 0, end = 0; start < text.size(); start = end + 1) {
    end = std::min(text.find('\n', start), text.size());
    lines.push_back(text.substr(start, end - start));
  }

  for (size_t i = 0; i < lines.size();) {
    int number = int(i) + 1;
    const std::string& line = lines[i++];
    newText += line + "\n";
    if (line.empty() || line.starts_with('#')) continue;
    std::string oldChanges, newChanges;
    for (; i < lines.size() && lines[i].starts_with("  "); i++) oldChanges += lines[i] + "\n";
    std::string changes = play(line);
    constexpr size_t width = 116;
    const char* indent = "  ";
    for (std::string_view left = changes; !left.empty();) {
      size_t end = std::min(left.find('\n'), left.size());
      bool isWrapped = end > width;
      if (isWrapped) end = std::min(left.rfind(' ', width), end);
      newChanges.append(indent).append(left.substr(0, end)).append("\n");
      left.remove_prefix(std::min(left.size(), end + 1));
      indent = isWrapped ? "    " : "  ";
    }
    newText += newChanges;
    if (newChanges == oldChanges) continue;
    ADD_FAILURE_AT(file.c_str(), number) << line << "\nExpected, but missing:\n"
                                         << OnlyIn(oldChanges, newChanges) << "Unexpected:\n"
                                         << OnlyIn(newChanges, oldChanges);
  }
  if (newText == text) return;
  IOUtils::Save(newText, proposal);
  ADD_FAILURE() << "If all differences are intended, accept them with\ncp " << proposal << " " << file;
}
