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

// The game's texts; none without a UI.
Ref<Res::TextManager> Texts();
// Translate("STR_NO_MAIL", {{"address", who}}) is that text in the player's language, and empty for an unknown key.
std::string Translate(std::string_view textId, const Res::TextManager::Tokens& tokens = {});
std::string TranslateIfKey(
    const std::string& textOrKey);  // What the server writes is either. Only keys are translated.

// A text that speaks the player's language. Every label and every text in the world is one: where a template writes a
// key, {"label": "STR_FIGHT"}, the text of that key stands, and changes with the language.
class TextExt : public InstanceTracker<TextExt> {
public:
  std::string TextId;
  bool CapitalLetters = false;

  void SetTextId(const std::string& id);  // Nothing for an empty one.
  void SetText(const std::string& text);
  void ClearText();
  void LoadFontSettings(const FontSettings::Settings& settings) { SetLineSpacing(settings.LineSpacing); }
  void ShowLanguage(const std::string& locale);  // What others have written there since is left alone.

protected:
  void InitText();  // With what its template says.
  virtual std::string DisplayedText() const = 0;
  virtual void Write(const std::string& text) = 0;
  virtual Ref<const Engine::Font> CurrentFont() const = 0;
  virtual void ApplyFont(Ref<const Engine::Font> font) = 0;
  virtual void SetLineSpacing(float to) = 0;

private:
  void UpdateFont(const std::string& locale);

  std::string shown;  // For the key.
  Ref<const Engine::Font> originalFont;
};

class UiText final : public Engine::Label, public TextExt {
public:
  FIELDS_WITH_BASE(Engine::Label, TextId, CapitalLetters)
  void Created() override;
  void Destroyed() override { UnregisterInstance(); }

private:
  std::string DisplayedText() const override { return Label::Text(); }
  void Write(const std::string& text) override { Label::SetText(text); }
  Ref<const Engine::Font> CurrentFont() const override { return UsedFont(); }
  void ApplyFont(Ref<const Engine::Font> font) override { SetFont(font); }
  void SetLineSpacing(float to) override { Label::SetLineSpacing(to); }
};

class WorldTextExt final : public Engine::WorldText, public TextExt {
public:
  FIELDS_WITH_BASE(Engine::WorldText, TextId, CapitalLetters)
  void Created() override;
  void Destroyed() override { UnregisterInstance(); }

private:
  std::string DisplayedText() const override { return Value; }
  void Write(const std::string& text) override { Value = text; }
  Ref<const Engine::Font> CurrentFont() const override { return Font; }
  void ApplyFont(Ref<const Engine::Font> font) override { Font = font; }
  void SetLineSpacing(float to) override { LineSpacing = to; }
};

}  // namespace Lib::Ui
