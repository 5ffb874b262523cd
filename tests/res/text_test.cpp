/*
 * Checks the path of a text from the language files and the server to the screen. The text manager
 * reads texts from the assets, and lets those saved from the server in the data folder replace
 * them one by one. The localizator chooses the language by the device and the settings, and asks a
 * stub server for newer texts by sending the hash of those in use. The last test searches the
 * assets for text IDs that have no text.
 */
#include "../stub_server.h"
#include "engine/system/settings.h"
#include "game.h"
#include "res/localizator.h"
#include "res/text_check.h"
#include "res/text_manager.h"

using App::Localizator;
using Lib::Res::TextManager;

namespace {

// IDs and texts take turns, one line each. The backslash and n within a text stay two characters
// in the file and become a line break when it is loaded. Two tests expect the MD5 hash of this
// table, so they have to change along with it.
constexpr const char* table = "STR_OK\nOK\nSTR_LEVEL\nLevel {*n*}\\nof {*max*}\n";

struct TextTest : ResourceTest {
  TextTest() { AddTexts("English", table); }
  void AddTexts(const std::string& language, std::string text) {
    assets.AddText("Texts/Texts_" + language + ".txt", std::move(text));
  }
  // Returns "none" for an unknown ID, because GetText gives an empty string both for that and for
  // an empty text.
  std::string Parse(const std::string& text, std::string_view id) {
    AddTexts("German", text);
    EXPECT_TRUE(texts.Load("German"));
    return texts.HasText(id) ? texts.GetText(id) : "none";
  }

  Engine::Assets assets;
  TextManager texts{assets, data};
  Engine::Settings settings{data};
};

}  // namespace

TEST_F(TextTest, ReplacesTokens) {
  // Before anything is loaded, the result is a question mark. After that, an unknown ID gives an
  // empty text, as STR_NONE does below.
  EXPECT_EQ(texts.GetText("STR_OK"), "?");
  EXPECT_FALSE(texts.HasText("STR_OK"));
  // There are no Klingon texts, so the English ones are used, but CurrentLocale keeps the
  // requested language.
  texts.Init("Klingon", "English", {});
  EXPECT_EQ(texts.CurrentLocale, "Klingon");
  EXPECT_EQ(texts.GetText("STR_LEVEL", {{"n", "3"}, {"max", "25"}}), "Level 3\nof 25");
  // Tokens without a value stay in the text as they are.
  EXPECT_EQ(texts.GetText("STR_LEVEL"), "Level {*n*}\nof {*max*}");
  EXPECT_EQ(texts.GetText("STR_NONE"), "");
  EXPECT_EQ(texts.GetTextId("Level {*n*}\nof {*max*}"), "STR_LEVEL");
  EXPECT_EQ(texts.GetTextId("never said"), "");
  EXPECT_EQ(texts.Localizations, std::vector<std::string>{"English"});
}

TEST_F(TextTest, ParsesKeysAndTextsOnAlternateLines) {
  // The three styles of line ends have to give the same texts, with or without one after the last
  // line.
  for (const char* text : {"A\nfirst\nB\nsecond", "A\rfirst\rB\rsecond\r", "A\r\nfirst\r\nB\r\nsecond\r\n"}) {
    EXPECT_EQ(Parse(text, "A") + Parse(text, "B"), "firstsecond");
  }
  // An empty first line is an ID like others, and isn't skipped.
  EXPECT_EQ(Parse("\ntext\n", ""), "text");
  // If an ID is repeated, its last text is used.
  EXPECT_EQ(Parse("A\nx\nA\ny\nB", "A"), "y");
  // The file ends after an ID, which then exists with an empty text.
  EXPECT_EQ(Parse("A\nx\nB", "B"), "");
  // The empty line is the text of A. Skipping it would make "B" the text of A, and shift
  // everything after it.
  EXPECT_EQ(Parse("A\n\nB\nb", "B"), "b");
}

TEST_F(TextTest, ReplacesIconTokensOnLoad) {
  AddTexts("English", "STR_PRICE\n5 {*ico_gems*}\n");
  // These tokens are replaced while loading, so GetText needs no values for them, and GetTextId
  // has to be given the replaced text.
  texts.Init("English", "English", {{"ico_gems", "<sprite name=gem>"}});
  EXPECT_EQ(texts.GetText("STR_PRICE"), "5 <sprite name=gem>");
  EXPECT_EQ(texts.GetTextId("5 <sprite name=gem>"), "STR_PRICE");
}

TEST_F(TextTest, PrefersServerTextsUnlessEmpty) {
  texts.Init("English", "English", {});
  EXPECT_EQ(texts.GetMd5Hash("English"), "40814dcb4b431991d34aa9cc28d68254");
  // Saving doesn't touch the texts in use. They change with the next Load.
  texts.SaveLocalizationToCache("English", "STR_OK\nAlright\n");
  EXPECT_EQ(texts.GetText("STR_OK"), "OK");
  EXPECT_TRUE(texts.Load("English"));
  EXPECT_EQ(texts.GetText("STR_OK"), "Alright");
  EXPECT_EQ(texts.GetText("STR_LEVEL"), "Level {*n*}\nof {*max*}");  // An older server doesn't have this text.
  EXPECT_NE(texts.GetMd5Hash("English"), "40814dcb4b431991d34aa9cc28d68254");

  // Empty saved texts count as none, so the texts from the assets return, and so does their hash.
  texts.SaveLocalizationToCache("English", "");
  EXPECT_TRUE(texts.Load("English"));
  EXPECT_EQ(texts.GetText("STR_OK"), "OK");
  EXPECT_EQ(texts.GetMd5Hash("English"), "40814dcb4b431991d34aa9cc28d68254");
  EXPECT_FALSE(texts.Load("French"));
  EXPECT_EQ(texts.GetMd5Hash("French"), "");
  EXPECT_EQ(texts.GetMd5Hash("../English"), "");
}

TEST_F(TextTest, LoadsWhenThereIsTime) {
  std::string results;
  auto load = [&](const char* language) {
    Engine::Run(res, texts.LoadAsync(language, [&](bool isLoaded) { results += isLoaded ? "loaded " : "missing "; }));
  };
  load("English");
  load("French");
  EXPECT_EQ(results, "loaded missing ");
  EXPECT_EQ(texts.GetText("STR_OK"), "OK");

  // With manual time, only the calls to Advance decide how much of the frame's budget is used.
  Engine::Clock::UseManualTime(0);
  Engine::Run(res, res->LoadWithinBudget([] { Engine::Clock::Advance(0.05); }));  // Uses up the time in this frame.
  load("English");
  // There is no time left in this frame, so the load waits for the next one.
  EXPECT_EQ(results, "loaded missing ");
  Frames(1);
  EXPECT_EQ(results, "loaded missing loaded ");
  // The clock is shared with the tests that follow.
  Engine::Clock::UseSystemTime();
}

// Each case consists of the device's language, the stored settings, and the expected choice.
TEST_F(TextTest, ChoosesLanguageByDeviceAndSettings) {
  AddTexts("French", table);
  App::ServerController server;
  Localizator localizator(server, http, settings, texts);
  struct Case {
    const char* device;
    const char* stored;  // The stored language. Null at the first start.
    bool wasSupported;
    const char* chosen;
    bool isSupported;
  };
  // A stored language that was supported wins over the device's language, as long as it still has
  // texts, which German doesn't. One that wasn't supported gives way when the device's language
  // has texts, as in the fifth case, and otherwise stays, as in the fourth.
  for (const Case& start : std::initializer_list<Case>{{"fr_FR", nullptr, false, "French", true},
                                                       {"de_DE", nullptr, false, "English", false},
                                                       {"en_US", "French", true, "French", true},
                                                       {"de_DE", "French", false, "French", false},
                                                       {"fr_FR", "English", false, "French", true},
                                                       {"de_DE", "German", true, "English", false}}) {
    // LC_ALL takes precedence over the other locale variables, so the language of the computer
    // that runs the test doesn't matter.
    setenv("LC_ALL", start.device, 1);
    settings.DeleteAll();
    if (start.stored) {
      settings.Save("Locale", start.stored);
      settings.Save("IsLocaleSupported", start.wasSupported);
    }
    EXPECT_EQ(localizator.InitLocalization(), start.chosen) << start.device;
    EXPECT_EQ(settings.GetString("Locale"), start.chosen);
    EXPECT_EQ(settings.GetBool("IsLocaleSupported"), start.isSupported);
  }
}

TEST_F(TextTest, UpdatesTextsFromServer) {
  std::string newer = "STR_OK\nFine\n";
  StubServer web([&](const std::string& request) {
    // Reads newer at the time of the request, so the test changes the answer by assigning to it.
    // An empty answer means that there is nothing new.
    return Answer("200 OK", request.find("lang=English&") != request.npos ? newer : "");
  });
  App::ServerController server{.Url = web.Address()};
  Localizator localizator(server, http, settings, texts);
  settings.Save("Locale", "English");
  texts.Init("English", "English", {});
  std::string label = texts.GetText("STR_OK"), answers;
  // The label stands for a text on the screen, which is refreshed only when the localizator
  // announces a change.
  localizator.TextsChanged.Add([&](const std::string&) { label = texts.GetText("STR_OK"); });

  auto reload = [&] {
    size_t before = answers.size();
    Engine::Run(res, localizator.ReloadTextsFilesFromServer([&](bool isNew) { answers += isNew ? "new " : "same "; }));
    // The callback adds a word in any case, even if no request is sent, so a longer string means
    // that the reload is over.
    WaitFor([&] { return answers.size() > before; });
  };
  reload();
  EXPECT_TRUE(web.Requests[0].starts_with("GET /localization?lang=English&hash=40814dcb4b431991d34aa9cc28d68254 "));
  EXPECT_EQ(label, "Fine");
  newer = "";
  reload();
  settings.Save("Locale", "French");  // There are no French texts, so no request is sent.
  reload();
  settings.Save("Locale", "English");
  // A network can answer with its own login page and a successful status. These two lines would
  // pass for an ID and its text, so the page has to be recognized as HTML.
  newer = "<!doctype html><title>Welcome to our hotel</title>\nRoom number:";
  reload();
  EXPECT_EQ(answers, "new same same same ");
  EXPECT_EQ(web.Requests.size(), 3u);
  data.Write("Texts_English", newer);  // As if an older version of the game had stored it as texts.
  EXPECT_TRUE(texts.Load("English"));
  EXPECT_EQ(texts.GetText("STR_OK"), "OK");
  newer = "STR_OK\nFine\n";
  reload();
  EXPECT_EQ(label, "Fine");

  // A response for the previous language doesn't affect the current one.
  AddTexts("German", "STR_OK\nGut\n");
  settings.Save("Locale", "English");
  newer = "STR_OK\nGreat\n";
  // The callback empties newer, which also serves below as the sign that the response has arrived.
  Engine::Run(res, localizator.ReloadTextsFilesFromServer([&](bool) { newer = ""; }));
  Engine::Run(res, localizator.ChangeLanguage("German"));
  EXPECT_EQ(label, "Gut");
  WaitFor([&] { return newer.empty(); });
  EXPECT_EQ(label, "Gut");
  Engine::Run(res, localizator.ChangeLanguage("English"));
  // The late response was still saved for English, and is used as soon as that language returns.
  EXPECT_EQ(label, "Great");
}

TEST_F(TextTest, ReportsMissingTexts) {
  assets.AddText("texts/English/a.json", R"({"STR_OK": "OK", "STR_BACK": "Back", "STR_LANGUAGE_English": "English",
      "STR_LANGUAGE_German": "Deutsch"})");
  // An empty text counts as missing, so STR_BACK is reported although its ID is here.
  assets.AddText("texts/German/b.json", R"({"STR_OK": "OK", "STR_BACK": "", "STR_NEW": "Neu",
      "STR_LANGUAGE_English": "English", "STR_LANGUAGE_German": "Deutsch"})");
  assets.AddText("texts/Polish/c.json", R"({"STR_OK": "OK"})");  // This translation has just been started.
  // STR_O has to be reported although it is the beginning of a known ID. Plain isn't reported,
  // because it doesn't look like an ID.
  assets.AddText("Prefabs/Window.json",
                 R"({"children": [{"label": "STR_OK"}, {"label": "STR_O"}, {"label": "Plain"}]})");
  assets.AddText("Data/news.json", R"([{"localizationTitle": "STR_NEWS"}])");
  EXPECT_EQ(Lib::Res::CheckTexts(assets),
            (std::vector<std::string>{
                "texts/German/b: STR_NEW has no text in English", "texts/English/a: STR_BACK has no text in German",
                "texts/Polish: there is no text STR_LANGUAGE_Polish", "Prefabs/Window: there is no text STR_O",
                "Data/news: there is no text STR_NEWS"}));
}
