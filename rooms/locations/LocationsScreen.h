#pragma once

#include "engine/content/AssetLoad.h"
#include "engine/motion/Tween.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "rooms/config/RoomsData.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// A room on the screen of locations.
class LocationItem final : public Engine::Component {
public:
    enum class State { Locked, Current, Passed };

    Base::Signal<> ViewButtonPressed;

    void SetLocation(int number, const std::string& title);
    void SetState(State state);
    void SetProgress(int completedTasks, int tasks);
    void SetLoading(bool value);
    /// The default picture is seen until this one is there.
    void SetPreview(const Engine::AssetLink<Engine::Sprite>& picture);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> numberLabel, nameLabel, progressLabel;
    Engine::Ref<Engine::Image> preview, defaultPreview;
    Engine::Ref<Engine::SceneObject> lockedContent, currentContent, passedContent, loadingIndicator;
    Engine::Ref<Engine::Slider> progressBar;
    Engine::Ref<Engine::Button> viewButton;
    Engine::AssetLink<Engine::Sprite> picture;
    Base::Connection arrival;
};

/// All rooms of the main branch, the first one at the bottom.
class LocationsScreen final : public BaseFrame {
public:
    Base::Signal<RoomType> PreviewRoomClicked;

    void CreateControls(const BranchData& newBranch);
    /// After a quest or a change of the room. Rooms before the current one are done.
    void UpdateAllRooms(RoomType currentRoom, int completedQuests, int quests);
    /// Without `force` it takes its time, until the player touches the screen.
    void ScrollTo(RoomType room, bool force);
    void NotifyLoadingActive(RoomType room, bool isLoading);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void OnHide() override { EndScroll(); }

private:
    LocationItem* Find(RoomType room) const;
    void EndScroll();

    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<LocationItem> itemTemplate;
    const BranchData* branch = nullptr;
    std::vector<Engine::Ref<LocationItem>> items; // in the order of the rooms
    Engine::Sequence scrolling;
    Base::Connection skip;
};

} // namespace Dodi
