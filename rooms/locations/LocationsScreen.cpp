/*
 * Shows the rooms of a branch as a scrolling list of cards, with the last room at the top.
 * CreateControls comes first, as it sets the branch that the rest reads. Fill works out a whole
 * card from `current`, the quest counts and `loadingRooms`, so a view can be used again for
 * another room. UpdateAllRooms changes the progress and refreshes the list, while
 * NotifyLoadingActive also reaches the matching view directly. A slow scroll locks input, and
 * EndScroll releases it.
 */
#include "rooms/locations/LocationsScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/input/Input.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Languages.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/EndlessLists.h"
#include "ui/widgets/Widgets.h"

#include <algorithm>

namespace Dodi {

namespace {
/// Cache of the pictures on cards, kept until the game ends.
struct PreviewCache {
    // Owning the sprites keeps them in memory, so a card that needs one again can show it without
    // waiting.
    std::set<std::shared_ptr<Engine::Sprite>> sprites;
};
} // namespace

// --- a card

void LocationItem::Describe(Base::Fields& f) {
    FIELDS(f, numberLabel, nameLabel, progressLabel, preview, defaultPreview, lockedContent, currentContent,
           passedContent, loadingIndicator, progressBar, viewButton, fadeDuration, numberLocalizeFormat);
}

void LocationItem::Created() {
    // Reads `number` at the moment of the press, so a card that was given another room reports the
    // new one.
    connections += viewButton->Clicked.Subscribe([this] { ViewButtonPressed.Raise(number); });
}

void LocationItem::SetLocation(int newNumber, const std::string& title) {
    number = newNumber;
    numberLabel->SetText(Base::Format("{0} {1}", Engine::Translate(numberLocalizeFormat), number));
    nameLabel->SetText(title);
}

void LocationItem::SetState(State state) {
    lockedContent->SetActive(state == State::Locked);
    currentContent->SetActive(state == State::Current);
    passedContent->SetActive(state == State::Passed);
    viewButton->Object().SetActive(state != State::Locked);
}

void LocationItem::SetProgress(int completedTasks, int tasks) {
    progressLabel->SetText(Base::Format("{0} / {1}", completedTasks, tasks));
    // 3 of 12 tasks fill a quarter of the bar. A room without tasks shows a full bar instead of
    // dividing by zero.
    progressBar->SetValue(tasks > 0 ? float(completedTasks) / float(tasks) : 1);
}

void LocationItem::SetLoading(bool value) {
    if (loadingIndicator) loadingIndicator->SetActive(value);
}

void LocationItem::SetPreview(const Engine::AssetLink<Engine::Sprite>& newPicture) {
    // Cards are filled again at each refresh. Without this check the same picture would vanish and
    // load anew every time.
    if (picture == newPicture) return;
    picture = newPicture;
    preview->Object().SetActive(false);
    // The old sprite and request go before the new load starts. Otherwise the card would show the
    // former room for a while, or a late answer could put that picture back.
    preview->SetSprite(nullptr);
    pictureRequest = {};
    if (!picture) return;
    const auto load = picture.Load();
    // `wasLoaded` is taken before the callback is set, so it tells a picture that was there at
    // once from one that came later. Only the latter fades in.
    pictureRequest = load.WhenDone([this, wasLoaded = load.IsDone()](std::shared_ptr<Engine::Sprite> sprite) {
        // After a failed load the preview stays hidden.
        if (!sprite) return;
        Engine::App().The<PreviewCache>().sprites.insert(sprite);
        preview->SetSprite(std::move(sprite));
        preview->Object().SetActive(true);
        preview->SetAlpha(wasLoaded ? 1 : 0);
        if (!wasLoaded) Engine::FadeTo(*preview, 1, fadeDuration).TieTo(preview->Object());
    });
}

// --- the screen

void LocationsScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, list, cards, contentHolder, cardTemplate);
}

void LocationsScreen::CreateControls(const BranchData& newBranch) {
    // A second call changes nothing, which keeps the subscriptions below from being doubled.
    if (branch) return;
    branch = &newBranch;
    connections += cards->OnItemChanged.Subscribe([this](int line, Engine::SceneObject& view) {
        Fill(static_cast<int>(branch->roomsSequence.size()) - 1 - line, Engine::PartOf<LocationItem>(view));
    });
    cards->InitItemsViews(static_cast<int>(branch->roomsSequence.size()));
    // Comes after InitItemsViews because the views must exist by now. There is one subscription
    // per view, not per room.
    cards->ForeachItems([this](Engine::SceneObject& view) {
        connections += Engine::PartOf<LocationItem>(view).ViewButtonPressed.Subscribe([this](int number) {
            // Card numbers start at 1, indices at 0.
            PreviewRoomClicked.Raise(branch->roomsSequence[static_cast<std::size_t>(number - 1)]);
        });
    });
}

void LocationsScreen::UpdateAllRooms(RoomType currentRoom, int newCompletedQuests, int newQuests) {
    const auto& sequence = branch->roomsSequence;
    const auto found = std::ranges::find(sequence, currentRoom);
    // Without a current room no card counts as passed or current, so Fill shows them all as
    // locked.
    current = found == sequence.end() ? std::nullopt : std::optional(static_cast<int>(found - sequence.begin()));
    if (!current && completedQuests != newCompletedQuests) // no warning at every refresh of the home screen
        Engine::Log::Warning("Can't update room control for type " + Base::NameOf(currentRoom));
    completedQuests = newCompletedQuests;
    quests = newQuests;
    cards->Refresh();
}

void LocationsScreen::Fill(int index, LocationItem& item) const {
    using enum LocationItem::State;
    const RoomType room = branch->roomsSequence[static_cast<std::size_t>(index)];
    // If `current` is 4, indices 0 to 3 are passed, 4 is current, or passed once its quests are
    // done, and those from 5 on stay locked. An empty `current` equals no index.
    LocationItem::State state = Locked;
    if (index == current)
        state = completedQuests >= quests ? Passed : Current;
    else if (current && index < *current)
        state = Passed;
    item.SetLocation(index + 1, RoomsData::LocalizedTitle(room));
    item.SetState(state);
    item.SetProgress(completedQuests, quests); // only visible on the card of the current room
    item.SetLoading(loadingRooms.contains(room));
    // Stays empty for a room that is in the sequence but has no settings, and SetPreview then
    // clears the card.
    Engine::AssetLink<Engine::Sprite> picture;
    if (const RoomPrefab* roomPrefab = branch->Find(room))
        picture = state == Passed ? roomPrefab->completedRoomTex : roomPrefab->uncompletedRoomTex;
    item.SetPreview(picture);
}

std::optional<int> LocationsScreen::IndexOf(RoomType room) const {
    if (branch) {
        const auto& sequence = branch->roomsSequence;
        const auto found = std::ranges::find(sequence, room);
        if (found != sequence.end()) return static_cast<int>(found - sequence.begin());
    }
    Engine::Log::Warning("Can't find control for roomType " + Base::NameOf(room));
    return std::nullopt;
}

void LocationsScreen::NotifyLoadingActive(RoomType room, bool isLoading) {
    // Remembered even if no card shows the room now or the branch is not set yet. Fill reads the
    // set when the card appears.
    if (isLoading)
        loadingRooms.insert(room);
    else
        loadingRooms.erase(room);
    if (const auto index = IndexOf(room))
        cards->ForeachItems([&](Engine::SceneObject& view) {
            LocationItem& item = Engine::PartOf<LocationItem>(view);
            // Views that show other rooms are left alone.
            if (item.Number() == *index + 1) item.SetLoading(isLoading);
        });
}

/// Stops vertical scrolling while the player swipes sideways, to another tab.
void LocationsScreen::Update() {
    const InputManager& input = *Ui().UiInput;
    // While a touch is held, the list stays still until the drag proves to be vertical.
    list->vertical = input.DragType == DragType::Vertical || !Engine::App().input.IsHeld();
}

void LocationsScreen::ScrollTo(RoomType room, bool force) {
    const auto index = IndexOf(room);
    if (!index) return;
    const int lastIndex = static_cast<int>(branch->roomsSequence.size()) - 1;
    if (!force) return ScrollSlowly(lastIndex > 0 ? static_cast<float>(*index) / static_cast<float>(lastIndex) : 1);
    EndScroll();
    cards->InitItemsAtPlaceViews(lastIndex - *index);
}

void LocationsScreen::ScrollTo(const LocationItem& card, bool force) {
    const auto index =
        std::ranges::find(additionalCards, &card, [](auto& item) { return item.Get(); }) - additionalCards.begin();
    const float lastIndex = static_cast<float>(additionalCards.size()) - 1;
    // With 4 cards, the second one gives 1 / 3. A card that is not in the list gets index 4, and
    // the minimum caps 4 / 3 to 1.
    const float position = lastIndex > 0 ? std::min(static_cast<float>(index) / lastIndex, 1.0f) : 1;
    if (!force) return ScrollSlowly(position);
    // A slow scroll that went on would move the list away from the new position.
    EndScroll();
    list->SetPosition(Engine::Axis::Vertical, position);
}

LocationItem& LocationsScreen::AddLocationItem() {
    // The copy is recorded as well as shown, because ScrollTo and RemoveLocationItem look for
    // cards in this list.
    return *additionalCards.emplace_back(&Engine::Copy(*cardTemplate, contentHolder.Get()));
}

void LocationsScreen::RemoveLocationItem(const LocationItem& card) {
    // Forgotten before it is destroyed, so the list does not refer to a dead card.
    std::erase_if(additionalCards, [&card](auto& item) { return item.Get() == &card; });
    card.Object().Destroy();
}

void LocationsScreen::ScrollSlowly(float position) {
    // Brings a scroll under way to its end before the next begins. EndScroll then drops its lock
    // and its tap subscription, so the new ones don't pile up on them.
    scrolling.Complete();
    EndScroll();
    inputLock.emplace(Ui(), "LocationsScreen", InputManager::LockLevel::LockAllInput);
    // With all input locked, this tap is the player's way to cut the scroll short.
    skipTap = Ui().UiInput->OnSkipTap.Subscribe([this] { EndScroll(); });
    scrolling = Engine::NewSequence();
    scrolling.AppendPause(1).Append(
        Engine::ScrollTo(*list, Engine::Axis::Vertical, position, 6.5f).SetEase(Engine::Ease::InOutCubic));
    scrolling.Append([this] { EndScroll(); }).TieTo(Object());
}

// Ends a scroll whether it ran out, was skipped or is being replaced. After a skip the list stays
// where it is. With no scroll under way there is no lock to release.
void LocationsScreen::EndScroll() {
    scrolling.Kill();
    skipTap.Disconnect();
    inputLock.reset();
}

} // namespace Dodi
