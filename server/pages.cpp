#include "server/pages.h"

#include <fmt/format.h>

namespace Server {

namespace {

struct Page {
  std::string_view Path;
  std::string_view Title;
  std::string_view Text;
};

constexpr Page pages[] = {
    {"/privacy", "Your data",
     "<p>This server runs on your own machine, and what it knows stays there: your player's name, cards, battles, clan "
     "and "
     "messages, and the model of your device. It asks for no address, no contacts and no place.</p>"
     "<p>All of it lies in one file, server.db.</p>"},
    {"/terms", "The rules",
     "<p>Play fair, and be kind in the chat. Cards, coins and gems are part of the game and can't be turned into "
     "money.</p>"
     "<p>The game comes as it is, without a warranty.</p>"},
    {"/invite", "Come and play",
     "<p>A friend wants to play Vyx with you: collect cards, build a deck of eight and win short battles.</p>"
     "<p>Start the game and look for them under the number at the end of this page's address.</p>"},
};

}  // namespace

std::optional<std::string> PageAt(std::string_view path) {
  for (const Page& page : pages) {
    if (page.Path != path) continue;
    return fmt::format(
        "<!doctype html><meta name=viewport content='width=device-width'><title>{0}</title>"
        "<body style='font:1.2em/1.5 sans-serif;max-width:34em;margin:2em auto;padding:0 "
        "1em;background:#fff3da;color:#4a3b63'>"
        "<h1>{0}</h1>{1}",
        page.Title, page.Text);
  }
  return std::nullopt;
}

}  // namespace Server
