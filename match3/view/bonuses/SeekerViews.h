#pragma once

#include "match3/view/bonuses/BonusPieceView.h"

namespace Puzzle::Match3 {

/// A seeker is still to be seen until its helicopter leaves. Swiped together with a second one, both whirl up; a bomb
/// or a rocket it takes along.
class SeekerView final : public BonusPieceView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void Fuse(const ICellObject& other, bool isFirstRole) override;
    DeltaTime StaysAfterDeath() const override;

private:
    struct LateEffect {
        Effect effect;
        int delayMs = 0;
        void Describe(Base::Fields& f) { FIELDS(f, effect, delayMs); }
    };
    void PlayLater(const char* id, const LateEffect& late, Base::Vector3 place);
    void MeetSeeker(const ICellObject& other, bool isFirstRole, Base::Vector3 place);

    // --- what the designer sets
    LateEffect merge;       // where it stands
    LateEffect mergeDouble; // where two of them meet
    LateEffect mergeCargo;  // or one and its load
    Effect mergeInRow;      // of two side by side; it is turned for others
};

} // namespace Puzzle::Match3
