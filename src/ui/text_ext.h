#pragma once

#include <string>

#include "base/fields.h"
#include "engine/canvas/label.h"
#include "engine/core/asset.h"
#include "engine/draw/world_text.h"
#include "res/text_manager.h"
#include "ui/fonts.h"
#include "ui/instance_tracker.h"

namespace Lib::Ui {

// Returns the game's texts, or null if there is no UI.
Ref<Res::TextManager> Texts();
// Translates a text key into the player's language. Returns an empty string if the key is unknown:
//   Translate("STR_NO_MAIL", {{"address", address}})
std::string Translate(std::string_view textId, const Res::TextManager::Tokens& tokens = {});
// Translates text keys and returns other text unchanged. The server sends both.
std::string TranslateIfKey(const std::string& textOrKey);

// Base class of UiText and WorldTextExt, which show text in the player's language. If a template contains a text key,
// as in {"label": "STR_FIGHT"}, the text for that key is shown, and updated when the language changes.
class TextExt : public InstanceTracker<TextExt> {
public:
  std::string TextId;
  bool CapitalLetters = false;

  void SetTextId(const std::string& id);  // Does nothing if `id` is empty.
  void SetText(const std::string& text);
  void ClearText();
  void LoadFontSettings(const FontSettings::Settings& settings) { SetLineSpacing(settings.LineSpacing); }
  // Shows the text for TextId in the new language. Keeps the current text if it was last changed without
  // TextExt::SetText, for example by Engine::Label::SetText.
  void ShowLanguage(const std::string& locale);
  virtual std::string DisplayedText() const = 0;

protected:
  void InitText();  // Translates the text from the template file if it is a text key.
  virtual void Write(const std::string& text) = 0;
  virtual Ref<const Engine::Font> CurrentFont() const = 0;
  virtual void ApplyFont(Ref<const Engine::Font> font) = 0;
  virtual void SetLineSpacing(float spacing) = 0;

private:
  void UpdateFont(const std::string& locale);

  std::string lastText;  // The text that was last set by TextExt::SetText.
  Ref<const Engine::Font> originalFont;
};

class UiText final : public Engine::Label, public TextExt {
public:
  FIELDS_WITH_BASE(Engine::Label, TextId, CapitalLetters)
  void Created() override;
  void Destroyed() override { UnregisterInstance(); }
  std::string DisplayedText() const override { return Label::Text(); }

private:
  void Write(const std::string& text) override { Label::SetText(text); }
  Ref<const Engine::Font> CurrentFont() const override { return UsedFont(); }
  void ApplyFont(Ref<const Engine::Font> font) override { SetFont(font); }
  void SetLineSpacing(float spacing) override { Label::SetLineSpacing(spacing); }
};

class WorldTextExt final : public Engine::WorldText, public TextExt {
public:
  FIELDS_WITH_BASE(Engine::WorldText, TextId, CapitalLetters)
  void Created() override;
  void Destroyed() override { UnregisterInstance(); }
  std::string DisplayedText() const override { return Value; }

private:
  void Write(const std::string& text) override { Value = text; }
  Ref<const Engine::Font> CurrentFont() const override { return Font; }
  void ApplyFont(Ref<const Engine::Font> font) override { Font = font; }
  void SetLineSpacing(float spacing) override { LineSpacing = spacing; }
};

}  // namespace Lib::Ui
