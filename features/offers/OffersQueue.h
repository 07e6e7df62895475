#pragma once

#include "features/offers/OfferCard.h"

namespace Dodi {

/// Cards of the offers screen in their places. Moves the others up when a pack was taken.
class OffersScreenItemsQueue final : public Engine::Component {
public:
    enum class Kind : std::uint8_t {
        Linear, // only the first card is for sale; the others move up in a row
        Snake,  // like Linear, but along a path, with overlapping movements
        Any,    // all cards are for sale, and stay in their places
    };
    friend ENUM_NAMES(Kind, Linear, Snake, Any);

    /// Creates one card for each place. Except with Any, the last one is a spare card, which is invisible at first.
    void Initialize(const OfferCard& itemTemplate);
    /// The first card is the next one for sale.
    const std::vector<Engine::Ref<OfferCard>>& GetItems() const { return cards; }
    bool IsInAnyOrder() const { return kind == Kind::Any; }
    bool IsRow() const { return kind == Kind::Linear; }

    /// Animates that a pack was taken, and calls `onCleared` when its card is empty. The card then becomes the last
    /// one. With Any it is cleared at once and stays in its place.
    Engine::Sequence Switch(OfferCard& bought, std::function<void()> onCleared);

    /// Shows the arrows between cards that have a pack. To be called when the packs have changed.
    void ShowArrows() const;

    void Describe(Base::Fields& f) override;

private:
    void CreateArrows();
    void Put(OfferCard& card, std::size_t index) const;
    void MoveUp(Engine::Sequence& sequence, float rewardsFlyTime);
    void MoveAlong(Engine::Sequence& sequence);
    std::shared_ptr<Engine::Sprite> BackgroundAt(std::size_t index) const;

    Kind kind = Kind::Linear;
    bool unlockAllItems = false; // no card has a lock
    std::vector<Base::Vector2> places;
    /// Backgrounds by place; the last one also serves all further places.
    std::vector<std::shared_ptr<Engine::Sprite>> colors;
    Engine::Ref<Engine::SceneObject> arrow; // template for the arrows from each place to the next; may be null
    std::vector<Engine::Ref<Engine::SceneObject>> arrows;
    std::vector<Engine::Ref<OfferCard>> cards;
    Engine::Sequence switching;
};

} // namespace Dodi
