#pragma once

#include "engine/ui/Image.h"
#include "minigames/framework/ui/HidingPart.h"

namespace Minigames::Screws {

/// Picture for one piece of work in ProgressPoints, which is grey until the work is done.
class ProgressPoint final : public Engine::Component {
public:
    Engine::Ref<Engine::Image> usualImage, finishedImage;
    Engine::Ref<QuonMinigames::HidingPart> finished;
    /// Between this picture and the one before.
    Engine::Ref<Engine::SceneObject> uiBorder;

    void Describe(Base::Fields& f) override { FIELDS(f, usualImage, finishedImage, finished, uiBorder); }
};

/// Row of pictures for all pieces of work in a repair, which are ticked off from the left.
class ProgressPoints final : public Engine::Component {
public:
    void CreateInsertObjects(int count, const std::shared_ptr<Engine::Sprite>& icon);
    /// Ticks off the first `count` pictures. None of them becomes grey again.
    void SetFinished(int count);

    void Describe(Base::Fields& f) override { FIELDS(f, row, pointTemplate); }

private:
    Engine::Ref<Engine::SceneObject> row;
    Engine::Ref<ProgressPoint> pointTemplate;
    std::vector<Engine::Ref<ProgressPoint>> points;
    int finished = 0;
};

} // namespace Minigames::Screws
