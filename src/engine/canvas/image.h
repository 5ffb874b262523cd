#pragma once

#include <memory>
#include <string>

#include "engine/canvas/box_style.h"
#include "engine/canvas/graphic.h"

namespace Engine {

enum class FillFrom { Left, Right, Bottom, Top };
ENUM_NAMES(FillFrom, Left, Right, Bottom, Top)

// Shows a sprite, or a box with a style such as "button go". Without either, shows a plain rectangle.
class Image : public Graphic {
public:
  const Ref<const Sprite>& GetSprite() const { return sprite; }
  void SetSprite(Ref<const Sprite> newSprite);
  const std::string& Style() const { return style; }
  void SetStyle(std::string newStyle);
  Vector2 PreferredSize() override;  // The size of the sprite in pixels, if it has one.
  void SetNativeSize();

  float Fill() const { return fill; }  // The visible fraction, from 0 to 1. No effect on sprites with a Border.
  void SetFill(float newFill);

  // Changes the look of a box. No effect on sprites.
  enum class State { Normal, Pressed, Locked };
  void SetState(State newState);
  float PressDepth() const;  // How far the face of a pressed box has moved down, together with everything on it.

  FIELDS(Color, Named("Touch", CatchesTouches), Named("Material", material), Named("Sprite", sprite),
         Named("Style", style), Named("Fill", fill), Named("FillFrom", fillFrom), Named("KeepAspect", keepsAspect))

protected:
  void Build(Mesh& mesh, Rect area, float pixelsPerUnit) override;

private:
  void AddBoxTo(Mesh& mesh, Rect area, float pixelsPerUnit);
  void AddSpriteTo(Mesh& mesh, Rect area) const;
  // Stretches the middle of the sprite, but not its borders.
  void AddNineSliceTo(Mesh& mesh, Rect area) const;

  Ref<const Sprite> sprite;
  std::string style;
  float fill = 1;
  FillFrom fillFrom = FillFrom::Left;
  bool keepsAspect = false;
  State state = State::Normal;
  std::shared_ptr<const Texture> styleTexture;  // Keeps the texture of the box alive while it is shown.
};

// Shows a texture or part of it. The texture can be the render target of a camera.
class RawImage : public Graphic {
public:
  const Ref<const Texture>& GetTexture() const { return texture; }
  void SetTexture(Ref<const Texture> newTexture);

  FIELDS(Color, Named("Touch", CatchesTouches), Named("Material", material), Named("Texture", texture),
         Named("Part", part))

protected:
  void Build(Mesh& mesh, Rect area, float pixelsPerUnit) override;

private:
  Ref<const Texture> texture;
  Rect part = {0, 0, 1, 1};  // As fractions of the texture's size, from its lower left corner.
};

}  // namespace Engine
