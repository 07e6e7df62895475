#pragma once

#include "app/storage/StorageItem.h"
#include "base/DateTime.h"

#include <map>
#include <string>

namespace Dodi {

/// Which features may invite the player by themselves when he comes home, by their names. Nobody likes to say no every
/// day.
class InvitationsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Invitations";
    static constexpr int StorageVersion = 1;

    struct Rest {
        std::int32_t Refusals = 0; // in a row
        Base::DateTime End;
        void Describe(Base::Fields& f) { FIELDS(f, Refusals, End); }
    };
    std::map<std::string, Rest> Resting;

    bool MayCome(const std::string& feature, Base::DateTime now) const;
    void HasCome(const std::string& feature, bool isRefused, Base::DateTime now);
    void Describe(Base::Fields& f) override { FIELDS(f, Resting); }
};

} // namespace Dodi
