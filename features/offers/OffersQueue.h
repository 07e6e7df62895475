#pragma once

#include "features/offers/OfferCard.h"

namespace Dodi {

/// The cards of the offers screen on their places, and how the others make room when one is taken.
class OffersScreenItemsQueue final : public Engine::Component {
public:
    enum class Kind : std::uint8_t {
        Linear, // the first is for sale, and the others move up in a row
        Snake,  // the same along a path; each starts before the last one has come
        Any,    // all are for sale, and stay where they are
    };
    friend ENUM_NAMES(Kind, Linear, Snake, Any);

    /// New cards, a place each. Those that follow each other have one more, which waits out of sight.
    void Initialize(const OfferCard& itemTemplate);
    /// The first one is next.
    const std::vector<Engine::Ref<OfferCard>>& GetItems() const { return cards; }
    bool IsInAnyOrder() const { return kind == Kind::Any; }
    bool IsRow() const { return kind == Kind::Linear; }

    /// Afterwards the card is empty, which `cleared` is told, and the last one; or it is so at once, and stays.
    Engine::Sequence Switch(OfferCard& bought, std::function<void()> cleared);

    void Describe(Base::Fields& f) override;

private:
    void Put(OfferCard& card, std::size_t place) const;
    void MoveUp(Engine::Sequence& all, float risen);
    void MoveAlong(Engine::Sequence& all);
    std::shared_ptr<Engine::Sprite> ColorOf(std::size_t place) const;

    Kind kind = Kind::Linear;
    bool unlockAllItems = false;
    std::vector<Base::Vector2> places;
    std::vector<std::shared_ptr<Engine::Sprite>> colors; // of the places; the last one is for all others
    std::vector<Engine::Ref<OfferCard>> cards;
    Engine::Sequence switching;
};

} // namespace Dodi
