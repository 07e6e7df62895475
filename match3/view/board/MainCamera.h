#pragma once

#include "engine/scene/Component.h"

#include <memory>

namespace Engine {
class Camera;
class Canvas;
class Image;
class Sprite;
} // namespace Engine

namespace Puzzle::Match3 {

class CameraPipeline;

/// The camera that shows a level, with its canvases: one behind the board, one over it.
class MainCamera final : public Engine::Component {
public:
    /// Null when no level is shown.
    static MainCamera* Instance();

    Engine::Camera& Camera() const { return *camera; }
    Engine::Canvas* CanvasUI() const { return ui.Get(); }
    Engine::Canvas* CanvasBackground() const { return background.Get(); }
    Match3::CameraPipeline* CameraPipeline() const { return pipeline.Get(); }

    /// Null: the camera's own picture stays.
    void ShowBackground(std::shared_ptr<Engine::Sprite> sprite);

    /// The background covers the board as far as this is below 1.
    void SetBoardAlpha(float alpha);

    /// Lets the height of the screen count for the size of the UI where it is wide, and else the width.
    void AdaptUiScale();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override { AdaptUiScale(); }
    void Update() override;

private:
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Engine::Canvas> background, ui;
    Engine::Ref<Engine::Image> picture; // behind the board
    Engine::Ref<Engine::Image> cover;   // the same over it
    Engine::Ref<Match3::CameraPipeline> pipeline;
    bool adaptUiOnceOnStartup = false;
};

} // namespace Puzzle::Match3
