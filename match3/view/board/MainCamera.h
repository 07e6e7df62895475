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

/// What lies behind a level.
class CanvasBackgroundView final : public Engine::Component {
public:
    /// Null: the present picture stays.
    void SetBackground(std::shared_ptr<Engine::Sprite> sprite);
    void SetScale(Base::Vector3 scale);
    void SetPosition(Base::Vector2 position);
    /// Below 1 it also covers the board, the more the less is left.
    void SetAlpha(float alpha);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    Engine::Ref<Engine::Image> picture; // behind the board
    Engine::Ref<Engine::Image> cover;   // the same over it
};

/// The camera that shows a level, with its canvases: one behind the board, one over it.
class MainCamera final : public Engine::Component {
public:
    /// Null when no level is shown.
    static MainCamera* Instance();

    Engine::Camera& Camera() const { return *camera; }
    Engine::Canvas* CanvasUI() const { return ui.Get(); }
    Engine::Canvas* CanvasBackground() const { return background.Get(); }
    Match3::CanvasBackgroundView& CanvasBackgroundView() const { return *backgroundView; }
    Match3::CameraPipeline* CameraPipeline() const { return pipeline.Get(); }

    /// Lets the height of the screen count for the size of the UI where it is wide, and else the width.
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
