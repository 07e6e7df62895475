#pragma once

#include "engine/content/AssetLoad.h"
#include "engine/motion/Tween.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "rooms/config/RoomsData.h"
#include "ui/frames/BaseFrame.h"

#include <optional>
#include <set>

namespace Dodi {

class InfinityScroll;
class PaddingProgressBar;

/// A room on the screen of locations.
class LocationItem final : public Engine::Component {
public:
    enum class State { Locked, Current, Passed };

    Base::Signal<int /*number*/> ViewButtonPressed;

    void SetLocation(int newNumber, const std::string& title);
    int Number() const { return number; }
    void SetState(State state);
    void SetProgress(int completedTasks, int tasks);
    void SetLoading(bool value);
    /// The default picture is seen until this one has faded in.
    void SetPreview(const Engine::AssetLink<Engine::Sprite>& picture);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Disabled() override { SetLoading(false); }

private:
    Engine::Ref<Engine::Text> numberLabel, nameLabel, progressLabel;
    Engine::Ref<Engine::Image> preview, defaultPreview;
    Engine::Ref<Engine::SceneObject> lockedContent, currentContent, passedContent, loadingIndicator;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::Button> viewButton;
    int number = 0; // from 1 on
    Engine::AssetLink<Engine::Sprite> picture;
    float fadeDuration = 0.1f;                            // seconds
    std::string numberLocalizeFormat = "metascreen.zone"; // the word before the number
    Base::Connection arrival;
};

/// All rooms of the main branch, the first one at the bottom. Only those in sight have a card, and their picture.
class LocationsScreen final : public BaseFrame {
public:
    Base::Signal<RoomType> PreviewRoomClicked;

    void CreateControls(const BranchData& newBranch);
    /// After a quest or a change of the room. Rooms before the current one are done.
    void UpdateAllRooms(RoomType currentRoom, int completedQuests, int quests);
    /// Without `force` it takes its time, until the player touches the screen.
    void ScrollTo(RoomType room, bool force);
    void NotifyLoadingActive(RoomType room, bool isLoading);

    // Cards beside those of the list, for whatever a designer adds to it.
    LocationItem& AddLocationItem();
    void RemoveLocationItem(const LocationItem& card);
    void ScrollTo(const LocationItem& card, bool force);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void OnHide() override { EndScroll(); }

private:
    /// From 0 on, in the order of the rooms; none when it isn't among them.
    std::optional<int> PlaceOf(RoomType room) const;
    void Fill(int place, LocationItem& item) const;
    /// 0 is the bottom of the list, 1 its top. It begins where the last one would have ended.
    void ScrollSlowly(float share);
    void EndScroll();

    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<InfinityScroll> cards;              // of the list
    Engine::Ref<Engine::SceneObject> contentHolder; // of the added ones
    Engine::Ref<LocationItem> cardTemplate;
    std::vector<Engine::Ref<LocationItem>> controls; // those
    const BranchData* branch = nullptr;
    std::optional<int> current; // none: a room of another branch
    int completedQuests = 0, quests = 0;
    std::set<RoomType> loadingRooms;
    Engine::Sequence scrolling;
    Base::Connection skip;
};

} // namespace Dodi
