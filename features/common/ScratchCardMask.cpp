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
    const Base::Rect own = Object().Rectangle()->OwnRect();
    return own.width > 0 && own.height > 0 ? own.width / own.height : 1;
}

/// Draws the default layer: diagonal stripes with rounded corners.
std::shared_ptr<Engine::Texture> ScratchCardMask::MakeSilver() const {
    constexpr int longest = 512, corner = 26;
    constexpr Base::Color light(0.78f, 0.8f, 0.86f, 1), dark(0.69f, 0.71f, 0.79f, 1);
    const float aspect = Aspect();
    const int width = static_cast<int>(longest * std::min(aspect, 1.0f)),
              height = static_cast<int>(longest / std::max(aspect, 1.0f));
    const auto texture = std::make_shared<Engine::Texture>(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int dx = std::max({corner - x, x - (width - 1 - corner), 0});
            const int dy = std::max({corner - y, y - (height - 1 - corner), 0});
            if (dx * dx + dy * dy <= corner * corner) texture->SetPixel(x, y, (x + y) / 20 % 2 ? light : dark);
        }
    return texture;
}

void ScratchCardMask::Build(const Engine::Sprite* newPicture) {
    image->SetTexture(newPicture ? QuonMinigames::CutOut(*newPicture) : MakeSilver());
    dissolving.Kill();
    image->SetAlpha(1);
    if (brush && !brushPicture) brushPicture = QuonMinigames::CutOut(*brush);
    const float perHeight = static_cast<float>(std::max(gridScale, 1)) / (2 * brushRadius);
    width = columns > 0 ? columns : static_cast<int>(std::clamp(perHeight * Aspect(), 1.0f, 256.0f));
    height = rows > 0 ? rows : static_cast<int>(std::clamp(perHeight, 1.0f, 64.0f));
    cells.assign(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), false);
    touchedCells = 0;
    isRevealed = false;
}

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
    if (std::exchange(isRevealed, true)) return;
    Silence();
    dissolving = Engine::FadeTo(*image, 0, duration).SetEase(Engine::Ease::Linear).TieTo(Object());
    RevealProgressChanged.Raise(RevealProgress(), true);
}

float ScratchCardMask::ThickestHeight() const {
    const auto leftIn = [this](int row) {
        if (row < 0 || row >= height) return std::ptrdiff_t(0);
        const auto start = cells.begin() + row * width;
        return std::count(start, start + width, false);
    };
    const auto heightOf = [this](int row) { return (static_cast<float>(row) + 0.5f) / static_cast<float>(height); };
    float thickest = 0.5f, most = 0;
    for (int row = 0; row < height; ++row) {
        // Neighbouring rows count, too, but a row that is completely clean never wins.
        const auto left = static_cast<float>(leftIn(row - 1) + 3 * leftIn(row) + leftIn(row + 1));
        const float awayFromMiddle = std::abs(heightOf(row) - 0.5f); // among equal rows, the nearest to the middle wins
        if (left - awayFromMiddle <= most) continue;
        most = left - awayFromMiddle;
        thickest = heightOf(row);
    }
    return thickest;
}

Vector2 ScratchCardMask::PointOf(const Engine::PointerEvent& event) const {
    const auto& rectangle = *Object().Get<Engine::RectTransform>();
    const auto local = rectangle.ScreenToLocal(event.position, event.pressHit.camera.Get());
    if (!local) return last;
    const Base::Rect own = rectangle.OwnRect();
    return {(local->x - own.x) / own.width, (local->y - own.y) / own.height};
}

void ScratchCardMask::OnBeginDrag(Engine::PointerEvent& event) { last = PointOf(event); }

static bool IsOnCard(Vector2 point) { return point.x >= 0 && point.x <= 1 && point.y >= 0 && point.y <= 1; }

void ScratchCardMask::OnDrag(Engine::PointerEvent& event) {
    if (isRevealed) return;
    const Vector2 point = PointOf(event);
    Feel(IsOnCard(point) ? event.way.Length() : 0);
    Rubbed.Raise(event.position);
    if (followsFinger) RubTo(point);
}

void ScratchCardMask::RubTo(Base::Vector3 place, bool isFirst) {
    const Base::Rect own = Object().Rectangle()->OwnRect();
    const Base::Vector3 local = Object().WorldToLocal(place);
    const Vector2 point{(local.x - own.x) / own.width, (local.y - own.y) / own.height};
    if (isFirst) last = point;
    if (!isRevealed) RubTo(point);
}

void ScratchCardMask::RubTo(Vector2 point) {
    const Vector2 way = point - last;
    const Base::Rect own = Object().Rectangle()->OwnRect();
    const int length = static_cast<int>(std::hypot(way.x * own.width, way.y * own.height));
    const int fitting = interpolationMinDistance > 0 ? length / interpolationMinDistance : 0;
    const int steps = std::max(std::min(fitting, interpolationMaxCount), 1);
    bool isNew = false;
    for (int i = 1; i <= steps; ++i) isNew |= Stamp(last + way * (static_cast<float>(i) / static_cast<float>(steps)));
    last = point;
    if (!isNew) return;
    if (IsOnCard(point)) LetCrumbsFly(point); // a fast finger may have left the card
    if (RevealProgress() >= revealedAt)
        Reveal();
    else
        RevealProgressChanged.Raise(RevealProgress(), false);
}

void ScratchCardMask::LetCrumbsFly(Vector2 point) const {
    if (!crumbs) return;
    const Base::Rect own = Object().Rectangle()->OwnRect();
    crumbs->Object().SetPosition(Object().LocalToWorld({own.x + point.x * own.width, own.y + point.y * own.height, 0}));
    crumbs->Emit(touch.crumbs);
}

void ScratchCardMask::Feel(float way) {
    const double now = Engine::App().clock.Now();
    if (way > touch.minPointerMoveDeltaDistanceForHaptic && now >= nextHaptic) {
        nextHaptic = now + touch.hapticInterval;
        Engine::App().haptics.Play(Engine::Haptic::Light);
    }
    rubbed += way;
    if (heard && heard->Loop()) return;
    UpdateVolume(way);
    if (now < nextScratch) return;
    nextScratch = now + 0.12;
    heard = PlaySound(touch.sound);
    if (!heard) return;
    soundVolume = heard->Volume();
    heard->SetVolume(soundVolume * volumeFactor);
}

void ScratchCardMask::UpdateVolume(float way) {
    const float fastest = touch.maxPointerMoveDeltaDistanceForVolume, speed = fastest > 0 ? way / fastest : 0;
    volumeFactor += (std::clamp(speed, touch.minVolume, touch.maxVolume) - volumeFactor) *
                    Base::SmoothStep(touch.maxVolumeChangeByFrame);
}

/// Adapts the volume of a looped sound to the speed of the finger, and mutes it when the finger is lifted.
void ScratchCardMask::Update() {
    const float way = std::exchange(rubbed, 0);
    if (!heard || !heard->Loop()) return;
    Engine::App().input.IsHeld() ? UpdateVolume(way) : void(volumeFactor = 0);
    heard->SetVolume(soundVolume * volumeFactor);
}

void ScratchCardMask::Silence() {
    auto* sounds = Modules::Sound::SoundManager::Current();
    if (sounds && heard && heard->Loop()) sounds->Stop(heard);
    heard = {};
}

float ScratchCardMask::LeftAt(Vector2 way) const {
    if (brushPicture) {
        if (std::max(std::abs(way.x), std::abs(way.y)) >= 1) return 1;
        const Vector2 pixel = (way + Vector2(1, 1)) / 2 * brushPicture->Size();
        return 1 - brushPicture->Pixel(static_cast<int>(pixel.x), static_cast<int>(pixel.y)).a;
    }
    return way.Length() > 1 ? 1 : 0;
}

/// Removes the layer under the brush. Returns true if new cells were touched.
bool ScratchCardMask::Stamp(Vector2 point) {
    if (!image->GetTexture()) return false; // the component is disabled
    Engine::Texture& texture = *image->GetTexture();
    const float brushAspect = brushPicture ? brushPicture->Size().x / brushPicture->Size().y : 1;
    const Vector2 size =
        texture.Size() * Vector2(brushRadius * brushAspect / Aspect(), brushRadius); // keeps the brush's proportions
    const Vector2 middle = point * texture.Size(), from = middle - size, to = middle + size;
    const Vector2 share{1 / size.x, 1 / size.y}; // brush radii per pixel
    const int fromY = std::max(static_cast<int>(from.y), 0), toY = std::min(static_cast<int>(to.y) + 1, texture.height);
    const int fromX = std::clamp(static_cast<int>(from.x), 0, texture.width);
    const int toX = std::clamp(static_cast<int>(to.x) + 1, fromX, texture.width);
    if (toY <= fromY) return false;
    auto* pixels = texture.ChangeRows(fromY, toY - fromY).data();
    for (int y = 0; y < toY - fromY; ++y)
        for (int x = fromX; x < toX; ++x) {
            const float left = LeftAt((Vector2(static_cast<float>(x), static_cast<float>(y + fromY)) - middle) * share);
            if (left >= 1) continue;
            for (int channel = 0; channel < 4; ++channel) {
                auto& value = pixels[(y * texture.width + x) * 4 + channel];
                value = static_cast<std::uint8_t>(static_cast<float>(value) * left);
            }
        }
    const int before = touchedCells;
    const Vector2 finger{std::floor(point.x * static_cast<float>(width)),
                         std::floor(point.y * static_cast<float>(height))};
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const auto column = static_cast<float>(static_cast<int>(i) % width);
        const auto row = static_cast<float>(static_cast<int>(i) / width);
        const Vector2 cell{(column + 0.5f) / static_cast<float>(width), (row + 0.5f) / static_cast<float>(height)};
        const bool isTouched =
            countsWholeBrush ? LeftAt((cell * texture.Size() - middle) * share) < 0.5f : finger == Vector2(column, row);
        if (cells[i] || !isTouched) continue;
        cells[i] = true;
        ++touchedCells;
    }
    return touchedCells > before;
}

} // namespace Dodi
