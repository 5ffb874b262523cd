#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Server {

// Returns a web page for players: "/privacy" and "/terms", which they can read before they agree, or "/invite". Falls
// back to English if the page isn't available in `language`.
std::optional<std::string> PageAt(std::string_view path, std::string_view language);

// The time when the terms were last changed, in Unix milliseconds. Players who agreed before that are asked again.
constexpr int64_t TermsUpdatedAt = 1'764'547'200'000;  // 2025-12-01

}  // namespace Server
