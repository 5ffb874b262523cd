#pragma once

#include <string_view>

#include "engine/core/object.h"
#include "engine/draw/renderer.h"

// Changes the layer or the sorting order of an object and all its descendants, including inactive ones.
struct Layers {
  static void SetLayer(Engine::Object& object, int layer);
  static void SetSortingLayer(Engine::Object& object, Engine::SortingLayer layer);  // Sprites only.
  static void SetSortingLayer(Engine::Object& object, std::string_view layer, int offset);
  static void SetSortingOrder(Engine::Object& object, int order);  // Sprites only.
  static void SetSortingOrderOffset(Engine::Object& object, int offset);
  // Like SetSortingOrderOffset, but also changes canvases.
  static void SetCanvasLayersOrder(Engine::Object& object, int offset);
};
