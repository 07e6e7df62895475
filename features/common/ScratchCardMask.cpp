/*
 * Erases the pixels of a texture under a brush and keeps a coarse grid of touched cells, from
 * which progress is computed. Drags and RubTo() split a movement into imprints, and Stamp()
 * applies each to both the pixels and the grid. Once the touched share reaches revealedAt,
 * Reveal() fades out the image, and drags and RubTo() remove nothing more until Build() resets the
 * state. Points are passed on as fractions of the card, so texture, grid and rectangle may differ
 * in resolution.
 */
#include "features/common/ScratchCardMask.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/input/Input.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiMoves.h"
#include "minigames/framework/rendering/CutOut.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector2;

void ScratchCardMask::Describe(Base::Fields& f) {
    FIELDS(f, image, columns, rows, gridScale, revealedAt, brushRadius, countsWholeBrush, duration,
           interpolationMaxCount, interpolationMinDistance, crumbs, picture, brush, touch, followsFinger);
}

void ScratchCardMask::TouchConfig::Describe(Base::Fields& f) {
    FIELDS(f, sound, hapticInterval, minVolume, maxVolume, maxPointerMoveDeltaDistanceForVolume, maxVolumeChangeByFrame,
           crumbs, minPointerMoveDeltaDistanceForHaptic);
}

float ScratchCardMask::Aspect() const {
    const Base::Rect rect = Object().Rectangle()->OwnRect();
    return rect.width > 0 && rect.height > 0 ? rect.width / rect.height : 1;
}

/// Draws the default layer: diagonal stripes with rounded corners.
std::shared_ptr<Engine::Texture> ScratchCardMask::MakeSilver() const {
    constexpr int maxSide = 512, corner = 26;
    constexpr std::uint8_t light[] = {199, 204, 219, 255}, dark[] = {176, 181, 201, 255};
    const float aspect = Aspect();
    // The longer side gets 512 pixels: an aspect of 2 gives 512 x 256, an aspect of 0.5 gives 256
    // x 512.
    const int width = static_cast<int>(maxSide * std::min(aspect, 1.0f)),
              height = static_cast<int>(maxSide / std::max(aspect, 1.0f));
    const auto texture = std::make_shared<Engine::Texture>(width, height);
    auto* pixel = texture->ChangePixels().data();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x, pixel += 4) {
            // dx and dy are zero except near the edges, so the circle test cuts only the corners.
            // Pixel (0, 0) has 26 * 26 + 26 * 26 = 1352, more than 676, and is skipped.
            const int dx = std::max({corner - x, x - (width - 1 - corner), 0});
            const int dy = std::max({corner - y, y - (height - 1 - corner), 0});
            if (dx * dx + dy * dy <= corner * corner) std::copy_n((x + y) / 20 % 2 ? light : dark, 4, pixel);
        }
    return texture;
}

void ScratchCardMask::Build(const Engine::Sprite* newPicture) {
    image->SetTexture(newPicture ? QuonMinigames::CutOut(*newPicture) : MakeSilver());
    dissolving.Kill();
    image->SetAlpha(1);
    if (brush && !brushTexture) brushTexture = QuonMinigames::CutOut(*brush);
    // With gridScale 2 and brushRadius 0.125 this is 2 / 0.25 = 8 rows; a card with an aspect of
    // 1.5 then gets 12 columns. SetBrushRadius() changes the imprints at once, but the grid only
    // at the next Build().
    const float cellsPerHeight = static_cast<float>(std::max(gridScale, 1)) / (2 * brushRadius);
    width = columns > 0 ? columns : static_cast<int>(std::clamp(cellsPerHeight * Aspect(), 1.0f, 256.0f));
    height = rows > 0 ? rows : static_cast<int>(std::clamp(cellsPerHeight, 1.0f, 64.0f));
    cells.assign(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), false);
    touchedCells = 0;
    isRevealed = false;
}

// Without a texture Stamp() does nothing, so Wipe() and RubTo() remove nothing until the layer is
// built again.
void ScratchCardMask::Disabled() {
    dissolving.Kill();
    Silence();
    if (image) image->SetTexture(nullptr);
    cells.clear();
    touchedCells = 0;
    isRevealed = false;
}

void ScratchCardMask::Restore(const Engine::Sprite* newPicture) {
    Build(newPicture);
    RevealProgressChanged.Raise(0, false);
}

void ScratchCardMask::Reveal() {
    // The flag is set before the signal is raised, so a listener that calls Reveal() again returns
    // here, and the signal comes once per layer.
    if (std::exchange(isRevealed, true)) return;
    Silence();
    dissolving = Engine::FadeTo(*image, 0, duration).SetEase(Engine::Ease::Linear).TieTo(Object());
    RevealProgressChanged.Raise(RevealProgress(), true);
}

float ScratchCardMask::ThickestHeight() const {
    const auto countRemaining = [this](int row) {
        if (row < 0 || row >= height) return std::ptrdiff_t(0);
        const auto start = cells.begin() + row * width;
        return std::count(start, start + width, false);
    };
    const auto heightOf = [this](int row) { return (static_cast<float>(row) + 0.5f) / static_cast<float>(height); };
    // The middle is also the result when no cell is left. The counts are whole numbers and the
    // distance from the middle stays below 0.5, so it decides only between equal counts. With 4, 0
    // and 4 cells left, the rows score 12, 8 and 12 before that deduction, so the clean row loses.
    float thickest = 0.5f, maxScore = 0;
    for (int row = 0; row < height; ++row) {
        // Neighbouring rows count, too, but a row that is completely clean never wins.
        const auto remaining =
            static_cast<float>(countRemaining(row - 1) + 3 * countRemaining(row) + countRemaining(row + 1));
        const float awayFromMiddle = std::abs(heightOf(row) - 0.5f); // among equal rows, the nearest to the middle wins
        if (remaining - awayFromMiddle <= maxScore) continue;
        maxScore = remaining - awayFromMiddle;
        thickest = heightOf(row);
    }
    return thickest;
}

Vector2 ScratchCardMask::FractionOf(Vector2 local) const {
    const Base::Rect rect = Object().Rectangle()->OwnRect();
    return {(local.x - rect.x) / rect.width, (local.y - rect.y) / rect.height};
}

Vector2 ScratchCardMask::PointOf(const Engine::PointerEvent& event) const {
    const auto local = Object().Rectangle()->ScreenToLocal(event.position, event.pressHit.camera.Get());
    return local ? FractionOf(*local) : lastPoint;
}

// Starts the stroke here, so that the first OnDrag() does not rub a line from where the last
// stroke ended.
void ScratchCardMask::OnBeginDrag(Engine::PointerEvent& event) { lastPoint = PointOf(event); }

static bool IsOnCard(Vector2 point) { return point.x >= 0 && point.x <= 1 && point.y >= 0 && point.y <= 1; }

void ScratchCardMask::OnDrag(Engine::PointerEvent& event) {
    if (isRevealed) return;
    const Vector2 point = PointOf(event);
    PlayTouchFeedback(IsOnCard(point) ? event.delta.Length() : 0);
    Rubbed.Raise(event.position);
    if (followsFinger) RubTo(point);
}

void ScratchCardMask::RubTo(Base::Vector3 worldPoint, bool isNewStroke) {
    const Base::Vector3 local = Object().WorldToLocal(worldPoint);
    const Vector2 point = FractionOf({local.x, local.y});
    if (isNewStroke) lastPoint = point;
    if (!isRevealed) RubTo(point);
}

void ScratchCardMask::RubTo(Vector2 point) {
    const Vector2 offset = point - lastPoint;
    const Base::Rect rect = Object().Rectangle()->OwnRect();
    const int length = static_cast<int>(std::hypot(offset.x * rect.width, offset.y * rect.height));
    // One imprint per full interpolationMinDistance, within the limits of the next line: with 8
    // and a maximum of 4, a length of 20 gives 2 imprints, half way and at the end, and 100 gives
    // 4 instead of 12.
    const int fitting = interpolationMinDistance > 0 ? length / interpolationMinDistance : 0;
    const int steps = std::max(std::min(fitting, interpolationMaxCount), 1);
    bool isNew = false;
    for (int i = 1; i <= steps; ++i)
        isNew |= Stamp(lastPoint + offset * (static_cast<float>(i) / static_cast<float>(steps)));
    lastPoint = point;
    // Rubbing over touched cells still erases pixels, but raises no progress signal and emits no
    // crumbs.
    if (!isNew) return;
    if (IsOnCard(point)) EmitCrumbs(point); // a fast finger may have left the card
    if (RevealProgress() >= revealedAt)
        Reveal();
    else
        RevealProgressChanged.Raise(RevealProgress(), false);
}

void ScratchCardMask::EmitCrumbs(Vector2 point) const {
    if (!crumbs) return;
    const Base::Rect rect = Object().Rectangle()->OwnRect();
    crumbs->Object().SetPosition(
        Object().LocalToWorld({rect.x + point.x * rect.width, rect.y + point.y * rect.height, 0}));
    crumbs->Emit(touch.crumbs);
}

void ScratchCardMask::PlayTouchFeedback(float distance) {
    const double now = Engine::App().clock.Now();
    if (distance > touch.minPointerMoveDeltaDistanceForHaptic && now >= nextHaptic) {
        nextHaptic = now + touch.hapticInterval;
        Engine::App().haptics.Play(Engine::Haptic::Light);
    }
    rubbedDistance += distance;
    // A looped sound is kept, and its volume is left to Update(). Other sounds are started anew,
    // at most once in 0.12 seconds.
    if (rubSound && rubSound->Loop()) return;
    UpdateVolume(distance);
    if (now < nextScratch) return;
    nextScratch = now + 0.12;
    rubSound = PlaySound(touch.sound);
    if (!rubSound) return;
    soundVolume = rubSound->Volume();
    rubSound->SetVolume(soundVolume * volumeFactor);
}

void ScratchCardMask::UpdateVolume(float distance) {
    const float maxDistance = touch.maxPointerMoveDeltaDistanceForVolume,
                speed = maxDistance > 0 ? distance / maxDistance : 0;
    // Goes only part of the way to the target on each call, which smooths the volume. std::clamp
    // needs minVolume to be no greater than maxVolume.
    volumeFactor += (std::clamp(speed, touch.minVolume, touch.maxVolume) - volumeFactor) *
                    Base::SmoothStep(touch.maxVolumeChangeByFrame);
}

/// Adapts the volume of a looped sound to the speed of the finger, and mutes it when the finger is lifted.
void ScratchCardMask::Update() {
    // Taken before the early return, so that distance rubbed without a looped sound does not pile
    // up.
    const float distance = std::exchange(rubbedDistance, 0);
    if (!rubSound || !rubSound->Loop()) return;
    if (Engine::App().input.IsHeld())
        UpdateVolume(distance);
    else
        volumeFactor = 0;
    rubSound->SetVolume(soundVolume * volumeFactor);
}

void ScratchCardMask::Silence() {
    auto* sounds = Modules::Sound::SoundManager::Current();
    if (sounds && rubSound && rubSound->Loop()) sounds->Stop(rubSound);
    rubSound = {};
}

float ScratchCardMask::RemainingAt(Vector2 offset) const {
    if (brushTexture) {
        // Offsets run from -1 to 1 across the brush; the edge is excluded so that the pixel index
        // stays inside the texture. On a brush 64 pixels wide, offset 0 reads column 32, and an
        // alpha of 0.25 there leaves 0.75 of the layer.
        if (std::max(std::abs(offset.x), std::abs(offset.y)) >= 1) return 1;
        const Vector2 pixel = (offset + Vector2(1, 1)) / 2 * brushTexture->Size();
        return 1 - brushTexture->Pixel(static_cast<int>(pixel.x), static_cast<int>(pixel.y)).a;
    }
    return offset.Length() > 1 ? 1 : 0;
}

/// Removes the layer under the brush. Returns true if new cells were touched.
bool ScratchCardMask::Stamp(Vector2 point) {
    if (!image->GetTexture()) return false; // the component is disabled
    Engine::Texture& texture = *image->GetTexture();
    // The radius below is divided by Aspect() to keep a round brush round: on a 512 x 256 texture
    // with brushRadius 0.125 it is 512 * 0.125 / 2 = 32 pixels across and 256 * 0.125 = 32 pixels
    // in height.
    const float brushAspect = brushTexture ? brushTexture->Size().x / brushTexture->Size().y : 1;
    // In pixels. Keeps the proportions of the brush.
    const Vector2 radius = texture.Size() * Vector2(brushRadius * brushAspect / Aspect(), brushRadius);
    const Vector2 middle = point * texture.Size(), from = middle - radius, to = middle + radius;
    const Vector2 radiiPerPixel{1 / radius.x, 1 / radius.y};
    const int fromY = std::max(static_cast<int>(from.y), 0), toY = std::min(static_cast<int>(to.y) + 1, texture.height);
    const int fromX = std::clamp(static_cast<int>(from.x), 0, texture.width);
    const int toX = std::clamp(static_cast<int>(to.x) + 1, fromX, texture.width);
    if (toY <= fromY) return false;
    auto* pixels = texture.ChangeRows(fromY, toY - fromY).data();
    for (int y = 0; y < toY - fromY; ++y)
        for (int x = fromX; x < toX; ++x) {
            const float remaining =
                RemainingAt((Vector2(static_cast<float>(x), static_cast<float>(y + fromY)) - middle) * radiiPerPixel);
            if (remaining >= 1) continue;
            for (int channel = 0; channel < 4; ++channel) {
                auto& value = pixels[(y * texture.width + x) * 4 + channel];
                // Scales the present value, so the soft edge of a brush wears the layer down over
                // several imprints: with half remaining, 200 becomes 100, then 50.
                value = static_cast<std::uint8_t>(static_cast<float>(value) * remaining);
            }
        }
    const int touchedBefore = touchedCells;
    // A point off the card gives a cell outside the grid, which matches none; so does a coordinate
    // of exactly 1.
    const Vector2 fingerCell{std::floor(point.x * static_cast<float>(width)),
                             std::floor(point.y * static_cast<float>(height))};
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const auto column = static_cast<float>(static_cast<int>(i) % width);
        const auto row = static_cast<float>(static_cast<int>(i) / width);
        const Vector2 cell{(column + 0.5f) / static_cast<float>(width), (row + 0.5f) / static_cast<float>(height)};
        // With countsWholeBrush, a cell counts once a single imprint removes more than half of the
        // layer at the middle of the cell.
        const bool isTouched = countsWholeBrush ? RemainingAt((cell * texture.Size() - middle) * radiiPerPixel) < 0.5f
                                                : fingerCell == Vector2(column, row);
        if (cells[i] || !isTouched) continue;
        cells[i] = true;
        ++touchedCells;
    }
    return touchedCells > touchedBefore;
}

} // namespace Dodi
