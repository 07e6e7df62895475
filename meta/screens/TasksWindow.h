#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "meta/quests/QuestTaskData.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

struct Quest;

/// A row of the window.
class QuestTaskView final : public Engine::Component {
public:
    /// What has begun already has no price.
    void Show(const Quest& quest, bool isPaid);
    Base::Signal<> PressButtonAction;
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> taskText, buttonText;
    Engine::Ref<Engine::Image> taskIcon;
    Engine::Ref<Engine::SceneObject> buttonPriceIcon;
    Engine::Ref<Engine::Button> button;
    Base::Connection click;
    Engine::AssetLink<Engine::Sprite> icon;
    Base::Connection iconLoad;
};

/// Lists what there is to do in the room.
class TasksWindow final : public BaseFrame {
public:
    Base::Signal<const Quest&> QuestButtonClicked;

    struct Row {
        const Quest* quest;
        bool isPaid;
    };
    void Show(const std::string& title, int completedTasks, int tasksCount, const std::vector<Row>& tasks);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Text> title, progressText;
    Engine::Ref<Engine::RectTransform> progressFill; // as wide as its parent at the end
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::SceneObject> taskContainer;
    Engine::Ref<QuestTaskView> questTaskSample; // a template
    Base::Connections clicks, rowClicks;
};

/// Tells that levels bring the stars for the next task.
class EarnStarsWindow final : public BaseFrame {
public:
    Base::Signal<> OnPlayPressed;
    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Button> playButton, closeButton;
    Base::Connections clicks;
};

} // namespace Dodi
