#pragma once

#include "engine/scene/Component.h"

#include <memory>

namespace Engine {
class Camera;
class Canvas;
class Image;
class SceneObject;
class Sprite;
} // namespace Engine

namespace Puzzle::Match3 {

class CameraPipeline;

/// Background picture of a level.
class CanvasBackgroundView final : public Engine::Component {
public:
    /// Null keeps the current picture.
    void SetBackground(std::shared_ptr<Engine::Sprite> sprite);
    void SetScale(Base::Vector3 scale);
    void SetPosition(Base::Vector2 position);
    /// Fades the level out: below 1 the background also covers the board, and at 0 hides it.
    void SetAlpha(float alpha);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    Engine::Ref<Engine::Image> picture; // behind the board
    Engine::Ref<Engine::Image> cover;   // same picture in front of the board
};

/// Camera of a level, with a canvas behind the board and one in front of it.
class MainCamera final : public Engine::Component {
public:
    /// Returns null if no level is loaded.
    static MainCamera* Instance();

    Engine::Camera& Camera() const { return *camera; }
    Engine::Canvas* CanvasUI() const { return ui.Get(); }
    Engine::Canvas* CanvasBackground() const { return background.Get(); }
    Match3::CanvasBackgroundView& CanvasBackgroundView() const { return *backgroundView; }
    Match3::CameraPipeline* CameraPipeline() const { return pipeline.Get(); }

    /// Scales the UI so that the reference size of its canvas fits on screens of any shape.
    void AdaptUiScale();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override { AdaptUiScale(); }
    void Update() override;

private:
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Engine::Canvas> background, ui;
    Engine::Ref<Match3::CanvasBackgroundView> backgroundView;
    Engine::Ref<Match3::CameraPipeline> pipeline;
    bool adaptUiOnceOnStartup = false;
};

} // namespace Puzzle::Match3
