#pragma once

#include <memory>
#include <string>

#include "engine/canvas/box_style.h"
#include "engine/canvas/graphic.h"

namespace Engine {

enum class FillFrom { Left, Right, Bottom, Top };
ENUM_NAMES(FillFrom, Left, Right, Bottom, Top)

// A picture, or a block in the house style such as "button go", or a plain rectangle when it is given neither.
class Image : public Graphic {
public:
  const Ref<const Sprite>& Picture() const { return sprite; }
  void SetPicture(Ref<const Sprite> to);
  const std::string& Style() const { return style; }
  void SetStyle(std::string to);
  Vector2 PreferredSize() override;  // As large as the picture is drawn.
  void SetNativeSize();

  float Fill() const { return fill; }  // How much of it is shown, from 0 to 1.
  void SetFill(float to);

  // How a block looks while something is done with it. Pictures stay as they are.
  enum class State { Normal, Pressed, Locked };
  void SetState(State to);
  float PressDepth() const;  // How far a pressed block has gone down, with all that lies on it.

  FIELDS(Color, Named("Touch", CatchesTouches), Named("Material", material), Named("Sprite", sprite),
         Named("Style", style), Named("Fill", fill), Named("FillFrom", fillFrom), Named("KeepAspect", keepsAspect))

protected:
  void Build(Mesh& mesh, Rect area, float pixelsPerUnit) override;

private:
  void BuildPicture(Mesh& mesh, Rect area) const;
  void BuildNineSlice(Mesh& mesh, Rect area, float pixelsPerUnit) const;

  Ref<const Sprite> sprite;
  std::string style;
  float fill = 1;
  FillFrom fillFrom = FillFrom::Left;
  bool keepsAspect = false;
  State state = State::Normal;
  std::shared_ptr<const Texture> styleTexture;  // Of the style, for as long as it is shown.
};

// A whole texture, such as what a camera draws into, or a part of it.
class RawImage : public Graphic {
public:
  const Ref<const Texture>& Picture() const { return texture; }
  void SetPicture(Ref<const Texture> to);

  FIELDS(Color, Named("Touch", CatchesTouches), Named("Material", material), Named("Texture", texture),
         Named("Part", part))

protected:
  void Build(Mesh& mesh, Rect area, float pixelsPerUnit) override;

private:
  Ref<const Texture> texture;
  Rect part = {0, 0, 1, 1};  // Of the texture, from its lower left.
};

}  // namespace Engine
