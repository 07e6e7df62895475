#include "rooms/locations/LocationsScreen.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/scene/Copy.h"
#include "engine/ui/Build.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

// --- a card

void LocationItem::Describe(Base::Fields& f) {
    f("numberLabel", numberLabel)("nameLabel", nameLabel)("progressLabel", progressLabel)("preview", preview);
    f("defaultPreview", defaultPreview)("lockedContent", lockedContent)("currentContent", currentContent);
    f("passedContent", passedContent)("loadingIndicator", loadingIndicator)("progressBar", progressBar);
    f("viewButton", viewButton);
}

void LocationItem::Created() {
    connections += viewButton->Clicked.Subscribe([this] { ViewButtonPressed.Raise(); });
}

void LocationItem::SetLocation(int number, const std::string& title) {
    numberLabel->SetText(std::to_string(number));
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
    progressBar->SetValue(tasks > 0 ? float(completedTasks) / float(tasks) : 1);
}

void LocationItem::SetLoading(bool value) { loadingIndicator->SetActive(value); }

void LocationItem::SetPreview(const Engine::AssetLink<Engine::Sprite>& newPicture) {
    if (picture == newPicture) return;
    picture = newPicture;
    preview->Object().SetActive(false);
    if (!picture) return;
    arrival = picture.Load().WhenDone([this](std::shared_ptr<Engine::Sprite> sprite) {
        if (!sprite) return;
        preview->SetSprite(std::move(sprite));
        preview->Object().SetActive(true);
    });
}

// --- the screen

void LocationsScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("list", list)("itemTemplate", itemTemplate);
}

void LocationsScreen::CreateControls(const BranchData& newBranch) {
    if (branch) return;
    branch = &newBranch;
    Engine::MakeList(*list, 30, Engine::Axis::Vertical);
    for (std::size_t i = 0; i < branch->roomsSequence.size(); ++i) {
        const RoomType room = branch->roomsSequence[i];
        LocationItem& item = Engine::Copy(*itemTemplate, &list->Content()->Object());
        item.Object().SetAsFirstSibling();
        item.SetLocation(static_cast<int>(i) + 1, RoomsData::LocalizedTitle(room));
        connections += item.ViewButtonPressed.Subscribe([this, room] { PreviewRoomClicked.Raise(room); });
        items.push_back(&item);
    }
}

void LocationsScreen::UpdateAllRooms(RoomType currentRoom, int completedQuests, int quests) {
    const auto& sequence = branch->roomsSequence;
    const auto current = std::ranges::find(sequence, currentRoom) - sequence.begin();
    for (std::size_t i = 0; i < items.size(); ++i) {
        using enum LocationItem::State;
        const auto place = static_cast<std::ptrdiff_t>(i);
        const bool isCurrent = place == current, isPassed = isCurrent ? completedQuests >= quests : place < current;
        const bool isKnown = current < std::ssize(sequence); // a room of another branch passes none of these
        items[i]->SetState(isPassed && isKnown ? Passed : isCurrent ? Current : Locked);
        if (isCurrent) items[i]->SetProgress(completedQuests, quests);
        if (const RoomPrefab* room = branch->Find(sequence[i]))
            items[i]->SetPreview(isPassed && isKnown ? room->completedRoomTex : room->uncompletedRoomTex);
    }
}

LocationItem* LocationsScreen::Find(RoomType room) const {
    const auto place = branch ? std::ranges::find(branch->roomsSequence, room) - branch->roomsSequence.begin() : 0;
    if (place < std::ssize(items)) return items[static_cast<std::size_t>(place)].Get();
    Engine::Log::Warning("Can't find control for roomType " + Base::NameOf(room));
    return nullptr;
}

void LocationsScreen::NotifyLoadingActive(RoomType room, bool isLoading) {
    if (LocationItem* item = Find(room)) item->SetLoading(isLoading);
}

void LocationsScreen::ScrollTo(RoomType room, bool force) {
    const LocationItem* item = Find(room);
    if (!item) return;
    EndScroll();
    Engine::Ui::LayOut(list->Object()); // new cards have no place yet
    const float count = static_cast<float>(items.size());
    const float position = count > 1 ? 1 - float(item->Object().SiblingIndex()) / (count - 1) : 1;
    if (force) return list->SetPosition(Engine::Axis::Vertical, position);
    Ui().UiInput->Lock("LocationsScreen", InputManager::LockLevel::LockAllInput);
    skip = Ui().UiInput->OnSkipTap.Subscribe([this] { EndScroll(); });
    scrolling = Engine::NewSequence();
    scrolling.AppendPause(1).Append(
        Engine::ScrollTo(*list, Engine::Axis::Vertical, position, 6.5f).SetEase(Engine::Ease::InOutCubic));
    scrolling.Append([this] { EndScroll(); }).TieTo(Object());
}

void LocationsScreen::EndScroll() {
    scrolling.Kill();
    skip.Disconnect();
    Ui().UiInput->RemoveLocker("LocationsScreen");
}

} // namespace Dodi
