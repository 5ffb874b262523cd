/*
 * Looks up the texts that players can read in a browser and returns them in the language asked
 * for, or in English if there's no such translation. The terms come from a table of their own and
 * are returned unchanged, while the other texts are short fragments that get a shared HTML frame
 * on each request. Nothing is cached or changed, so calls don't depend on each other.
 */
#include "server/pages.h"

#include <fmt/format.h>

#include "terms.h"

namespace Server {

namespace {

struct Page {
  std::string_view Path;
  // Compared exactly, including case, so it must be spelled like the callers' language names, such
  // as "German".
  std::string_view Language;
  std::string_view Title;
  // Inserted into the page without escaping, so it must be valid HTML.
  std::string_view Text;
};

// Each path needs an English entry, because PageAt falls back to it.
constexpr Page pages[] = {
    {"/privacy", "English", "Your data",
     "<p>The server that you play on stores your player's name, cards, battles, clan and messages, when and how long "
     "you play, and the model of your device. It doesn't ask for your address, your contacts or your location.</p>"
     "<p>All of this is kept in a single file on the computer that runs the server. Anyone who manages that computer "
     "can read the file. If it's your own computer, that's only you.</p>"
     "<p>If the game has started the server by itself, on your own computer, nobody outside can send you messages. "
     "The people in clans and arenas are then simulated, except for those who play on the same computer.</p>"},
    {"/privacy", "German", "Deine Daten",
     "<p>Der Server, auf dem du spielst, kennt deinen Spieler: Name, Karten, Kämpfe, Clan und Nachrichten. Er weiß, "
     "wann und wie lange du spielst und welches Gerät du hast. Er fragt nicht nach Adresse, Kontakten oder Ort.</p>"
     "<p>All das liegt in einer einzigen Datei auf dem Rechner, auf dem der Server läuft. Wer sich um diesen Rechner "
     "kümmert, kann es lesen. Ist es dein eigener, bist das nur du.</p>"
     "<p>Hat das Spiel den Server selbst gestartet, auf deinem eigenen Rechner, dann kann dir niemand von außen "
     "schreiben, und die Leute in Clans und Arenen sind ausgedacht, außer denen, die am selben Rechner spielen.</p>"},
    {"/invite", "English", "Come and play",
     "<p>A friend wants to play Vyx with you: collect cards, build a deck of eight and win short battles.</p>"
     "<p>Ask for the name of their clan. That's where you meet.</p>"},
    {"/invite", "German", "Spiel mit",
     "<p>Jemand möchte Vyx mit dir spielen: Sammle Karten, bau ein Deck aus acht und gewinne kurze Kämpfe.</p>"
     "<p>Frag nach dem Namen des Clans. Dort trefft ihr euch.</p>"},
};

std::optional<std::string> FindPage(std::string_view path, std::string_view language) {
  // If the terms lack this language, the search goes on below, finds no such path in `pages` and
  // ends with nullopt.
  if (path == "/terms") {
    for (const auto& [termsLanguage, text] : Terms) {
      if (termsLanguage == language) return std::string(text);
    }
  }
  for (const Page& page : pages) {
    if (page.Path != path || page.Language != language) continue;
    // {0} puts the title in both the tab and the heading. Literal braces, as in a style sheet,
    // would have to be doubled here.
    return fmt::format(
        "<!doctype html><meta name=viewport content='width=device-width'><title>{0}</title>"
        "<body style='font:1.2em/1.5 sans-serif;max-width:34em;margin:2em auto;padding:0 "
        "1em;background:#fff3da;color:#4a3b63'>"
        "<h1>{0}</h1>{1}",
        page.Title, page.Text);
  }
  return std::nullopt;
}

}  // namespace

std::optional<std::string> PageAt(std::string_view path, std::string_view language) {
  auto page = FindPage(path, language);
  // For example, "/invite" in French gives the English invitation. An unknown path fails both
  // searches and gives nullopt.
  return page ? page : FindPage(path, "English");
}

}  // namespace Server
