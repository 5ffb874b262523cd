#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Server {

// What players read outside the game: "/privacy" and "/terms" before they agree, and "/invite".
std::optional<std::string> PageAt(std::string_view path, std::string_view language);

// Since when it stands there, in Unix milliseconds. Whoever agreed before that is asked again.
constexpr int64_t TermsUpdatedAt = 1'764'547'200'000;  // 2025-12-01

}  // namespace Server
