/*
 * Looks up translated texts by key and keeps labels in the current language and a matching font.
 * InitText sets up a label, and ShowLanguage later repeats the lookup and the font choice for a
 * new language. Both UiText and WorldTextExt call InitText after their base class has been
 * created.
 */
#include "ui/text_ext.h"

#include <clocale>
#include <cwchar>
#include <cwctype>

#include "engine/core/world.h"
#include "res/localizator.h"
#include "ui/ui_manager.h"

namespace Lib::Ui {
namespace {

constexpr std::string_view KeyPrefix = "STR_";

// Leaves tags unchanged, because they can contain case-sensitive image names.
std::string ToUpperCase(const std::string& text) {
  // The conversion functions below follow the thread's locale, so it is switched to UTF-8 and
  // restored before returning.
  static const locale_t utf8Locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  locale_t previousLocale = uselocale(utf8Locale);
  std::string result;
  std::mbstate_t readState{}, writeState{};
  bool isTag = false;
  size_t position = 0;
  while (position < text.size()) {
    wchar_t character = 0;
    // Errors and incomplete characters return the largest size_t values, which the length check
    // below catches; a null character returns 0.
    size_t length = std::mbrtowc(&character, text.data() + position, text.size() - position, &readState);
    if (length == 0 || length > text.size()) {  // Invalid UTF-8: keep the rest unchanged.
      result += text.substr(position);
      break;
    }
    // "Buy <sprite name=coin>" becomes "BUY <sprite name=coin>". After a "<" that is never closed,
    // the rest stays unchanged.
    if (character == L'<') isTag = true;
    char encoded[8];
    size_t encodedLength = std::wcrtomb(encoded, isTag ? character : wchar_t(std::towupper(character)), &writeState);
    result.append(encoded, encodedLength);
    if (character == L'>') isTag = false;
    position += length;
  }
  uselocale(previousLocale);
  return result;
}

}  // namespace

Ref<Res::TextManager> Texts() {
  Ref<UiManager> ui = UiManager::Current();
  return ui ? ui->Context.TextManager : nullptr;
}

std::string Translate(std::string_view textId, const Res::TextManager::Tokens& tokens) {
  Ref<Res::TextManager> texts = Texts();
  return texts ? texts->GetText(textId, tokens) : "";
}

// Without a text manager, any text with the prefix counts as a key and gives an empty string.
std::string TranslateIfKey(const std::string& textOrKey) {
  Ref<Res::TextManager> texts = Texts();
  // Make sure that the key exists, because players may type something that only looks like a key, such as "STR_1".
  bool isKey = textOrKey.starts_with(KeyPrefix) && (!texts || texts->HasText(textOrKey));
  return isKey ? Translate(textOrKey) : textOrKey;
}

void TextExt::InitText() {
  RegisterInstance();
  // Remembered before UpdateFont replaces it, so that each language's font is derived from the
  // original, not from the previous language's font.
  originalFont = CurrentFont();
  // A label whose text is itself a key takes it as its TextId.
  if (TextId.empty() && DisplayedText().starts_with(KeyPrefix)) TextId = DisplayedText();
  if (!Texts()) return;
  SetTextId(TextId);
  Ref<App::Localizator> localizator = UiManager::Current()->Context.Localizator;
  UpdateFont(localizator ? localizator->Language() : Texts()->CurrentLocale);
}

void TextExt::SetTextId(const std::string& id) {
  Ref<Res::TextManager> texts = Texts();
  if (id.empty() || !texts) return;
  TextId = id;
  SetText(texts->GetText(id));
}

void TextExt::SetText(const std::string& text) {
  // Stored in the form that is displayed, because ShowLanguage compares it with the displayed
  // text.
  lastText = CapitalLetters ? ToUpperCase(text) : text;
  Write(lastText);
}

void TextExt::ClearText() {
  // Without an id, a later change of language can't bring the old text back.
  TextId.clear();
  SetText("");
}

void TextExt::ShowLanguage(const std::string& locale) {
  // Keep text that was set directly by other code.
  if (DisplayedText() == lastText) SetTextId(TextId);
  UpdateFont(locale);
}

void TextExt::UpdateFont(const std::string& locale) {
  if (!originalFont) return;
  std::string path = LanguageFontOverrider::FontFor(locale, originalFont->Path);
  Ref<const Engine::Font> font = Engine::World::Current().Assets.Load<Engine::Font>(path);
  if (font != CurrentFont()) ApplyFont(font);
}

void UiText::Created() {
  Label::Created();
  InitText();
}

void WorldTextExt::Created() {
  WorldText::Created();
  InitText();
}

}  // namespace Lib::Ui
