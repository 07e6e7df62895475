#pragma once

#include "engine/ui/Image.h"
#include "minigames/framework/ui/HidingPart.h"

namespace Minigames::Screws {

/// One thing to do in the row: a grey picture that gets its colours.
class ProgressPoint final : public Engine::Component {
public:
    Engine::Ref<Engine::Image> usualImage, finishedImage;
    Engine::Ref<QuonMinigames::HidingPart> finished;
    /// Lies between it and the one before.
    Engine::Ref<Engine::SceneObject> uiBorder;

    void Describe(Base::Fields& f) override { FIELDS(f, usualImage, finishedImage, finished, uiBorder); }
};

/// All things to do as a row of pictures, which are ticked off from the left.
class ProgressPoints final : public Engine::Component {
public:
    void CreateInsertObjects(int count, const std::shared_ptr<Engine::Sprite>& icon);
    /// What is ticked stays so.
    void SetFinished(int count);

    void Describe(Base::Fields& f) override { FIELDS(f, row, pointTemplate); }

private:
    Engine::Ref<Engine::SceneObject> row;
    Engine::Ref<ProgressPoint> pointTemplate;
    std::vector<Engine::Ref<ProgressPoint>> points;
    int finished = 0;
};

} // namespace Minigames::Screws
