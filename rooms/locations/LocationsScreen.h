#pragma once

#include "engine/content/AssetLoad.h"
#include "engine/motion/Tween.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "rooms/config/RoomsData.h"
#include "ui/frames/BaseFrame.h"
#include "ui/frames/InputManager.h"

#include <optional>
#include <set>

namespace Dodi {

class InfinityScroll;
class PaddingProgressBar;

/// Card of one room on the locations screen.
class LocationItem final : public Engine::Component {
public:
    enum class State { Locked, Current, Passed };

    Base::Signal<int /*number*/> ViewButtonPressed;

    void SetLocation(int newNumber, const std::string& title);
    int Number() const { return number; }
    void SetState(State state);
    void SetProgress(int completedTasks, int tasks);
    void SetLoading(bool value);
    /// Shows the default picture until `picture` has been loaded and faded in.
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
    int number = 0; // the first room has 1
    Engine::AssetLink<Engine::Sprite> picture;
    float fadeDuration = 0.1f;                            // seconds
    std::string numberLocalizeFormat = "metascreen.zone"; // key of the text before the number
    Base::Connection pictureRequest;
};

/// Screen with all rooms of a branch, the first one at the bottom. Cards are reused: only visible rooms have one, and
/// only their pictures are loaded.
class LocationsScreen final : public BaseFrame {
public:
    Base::Signal<RoomType> PreviewRoomClicked;

    /// Fills the list with the rooms of a branch, which must outlive the screen. Further calls do nothing.
    void CreateControls(const BranchData& newBranch);
    /// Refreshes the cards of all rooms, after a quest or a change of the room. The numbers of quests are those of the
    /// current room; rooms before it count as finished.
    void UpdateAllRooms(RoomType currentRoom, int completedQuests, int quests);
    /// Scrolls to a room: at once with `force`, else slowly. A touch ends the slow scrolling.
    void ScrollTo(RoomType room, bool force);
    void NotifyLoadingActive(RoomType room, bool isLoading);

    // Additional cards, which don't belong to rooms of the branch.
    LocationItem& AddLocationItem();
    void RemoveLocationItem(const LocationItem& card);
    void ScrollTo(const LocationItem& card, bool force);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void OnHide() override { EndScroll(); }

private:
    /// Returns the index of the room in its branch; nothing if the branch doesn't have it.
    std::optional<int> IndexOf(RoomType room) const;
    void Fill(int index, LocationItem& item) const;
    /// Scrolls to a position in the list: 0 is the bottom, 1 the top. A list that is still scrolling jumps to its last
    /// target first.
    void ScrollSlowly(float position);
    void EndScroll();

    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<InfinityScroll> cards;              // reuses the cards of the rooms
    Engine::Ref<Engine::SceneObject> contentHolder; // parent of the additional cards
    Engine::Ref<LocationItem> cardTemplate;
    std::vector<Engine::Ref<LocationItem>> additionalCards;
    const BranchData* branch = nullptr;
    std::optional<int> current; // index of the current room; none if another branch has it
    int completedQuests = 0, quests = 0;
    std::set<RoomType> loadingRooms;
    Engine::Sequence scrolling;
    std::optional<InputLock> inputLock; // while it scrolls slowly
    Base::Connection skipTap;
};

} // namespace Dodi
