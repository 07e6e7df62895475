/*
 * Declares helpers that put a picture, a label or a green button under a parent object and return
 * a reference to it, so that the caller can go on to adjust it.
 */
#pragma once

#include "engine/ui/Build.h"

#include <string>

namespace Engine {
class Image;
}

/// A sprite, stretched to the size.
Engine::Image& AddPicture(Engine::SceneObject& parent, const std::string& sprite, Base::Vector2 position,
                          Base::Vector2 size);
/// White with an outline.
Engine::Text& AddLabel(Engine::SceneObject& parent, const std::string& text, float size, Base::Vector2 position,
                       Base::Color outline = {0.12f, 0.2f, 0.4f, 1});
Engine::Button& AddGreenButton(Engine::SceneObject& parent, const std::string& text, Base::Vector2 position,
                               std::function<void()> clicked);
