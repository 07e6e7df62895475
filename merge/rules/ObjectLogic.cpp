/*
 * Answers the rule questions about one item of the merge board and writes its state into a record
 * for saving. The item itself holds little more than a type and a stage, while its behaviour comes
 * from addons. MakeAddons() builds these from the config and the saved record, so it must run
 * before queries that search the addons can find anything. Questions about moving and webs look at
 * the cell at the time of the call.
 */
#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/app/Log.h"
#include "merge/rules/Generators.h"

namespace MergeGame {

ObjectLogic::ObjectLogic(BoardLogic& board, int runtimeId, const ObjectStagesConfig& chain, const ObjectData& data)
    : Board(board), RuntimeId(runtimeId), Chain(chain), Type(data.Type), stage(data.Stage) {}

ObjectLogic::~ObjectLogic() = default;

const SkinsData& ObjectLogic::Skin() const { return Chain.GetSkinsData(stage, Board.Config.SkinType); }

namespace {

/// Returns the name of the config class that belongs to a saved record.
template <class Data>
std::string ConfigName() {
    std::string name(Base::TypeName<Data>());
    // Replaces exactly the 19 characters of the old prefix, so RechargeableSpawnerData leaves the
    // function as SpawnerRechargeableConfig.
    if (name.starts_with("RechargeableSpawner")) name.replace(0, 19, "SpawnerRechargeable");
    return name.replace(name.rfind("Data"), 4, "Config");
}

} // namespace

void ObjectLogic::MakeAddons(const ObjectData& saved) {
    for (auto& config : Config().addonConfigs) addons.push_back(config->Make(*this, saved));
    // The new addons save themselves into a fresh record. A list that is filled in the saved
    // record but not found in this one belongs to data that no addon has taken over. This is only
    // logged, and the item keeps the addons of its config.
    const ObjectData current = CollectObjectData();
    const auto checkConfig = [&]<class Data>(const std::vector<Data>& list) {
        if (!list.empty() && !current.Find<Data>())
            Engine::Log::Error(Base::Format("Data found, but config don't. addonCreator.ConfigTyge={0} "
                                            "objectsConfig={1} objectLogic={2} objectData={3}",
                                            ConfigName<Data>(), Chain.name, Base::Format("{0}.{1}", Type, stage),
                                            Base::TypeName<Data>()));
    };
    std::apply([&](const auto&... lists) { (checkConfig(lists), ...); }, saved.addons);
}

bool ObjectLogic::IsSpecial() const {
    return Get<MultiMergeAddon>() || Get<RechargeAcceleratorAddon>() ||
           (Type == ObjectType::DefaultObject11Coins && !addons.empty());
}

MergeAddon* ObjectLogic::FindMergeIn(const ObjectLogic& source) const {
    MergeAddon* best = nullptr;
    // On equal priority the earlier addon stays: with priorities 1, 3 and 3, all accepting, the
    // second is returned.
    for (auto& addon : addons)
        if (auto* merge = dynamic_cast<MergeAddon*>(addon.get()))
            if ((!best || merge->Priority() > best->Priority()) && merge->CanMergeIn(source)) best = merge;
    return best;
}

MergeAddon* ObjectLogic::FindMergeOut(const ObjectLogic& destination) const {
    MergeAddon* best = nullptr;
    for (auto& addon : addons)
        if (auto* merge = dynamic_cast<MergeAddon*>(addon.get()))
            if ((!best || merge->Priority() > best->Priority()) && merge->CanMergeOut(destination)) best = merge;
    return best;
}

bool ObjectLogic::CanMerge(const KnownObjectInfo& other) const {
    const auto refuses = [&](auto& addon) {
        const auto* merge = dynamic_cast<const MergeAddon*>(addon.get());
        return merge && !merge->Accepts(other);
    };
    // CanMove() has to come before the look at the blockers, because it rules out an item without
    // a cell. A single refusing addon prevents the merge, even if others accept.
    return Get<MergeAddon>() && CanMove() && !IsBubbled() && !IsWebbed() &&
           !Cell->Has(BlockerConstrain::BlockCellForMerge) && std::ranges::none_of(addons, refuses);
}

bool ObjectLogic::CanMove() const { return Cell && !Busy && !Cell->Has(BlockerConstrain::BlockCellForOut); }

bool ObjectLogic::IsBubbled() const {
    const auto* bubble = Get<BubbleAddon>();
    return bubble && bubble->IsBubbled();
}

bool ObjectLogic::IsWebbed() const { return Cell && Cell->ChildBlocker && Cell->ChildBlocker->IsWeb(); }

bool ObjectLogic::CanBeDeleted() const {
    return Config().canBeDeleted && !IsBubbled() && (!Cell || !Cell->ChildBlocker);
}

int ObjectLogic::WebRemovePrice() const {
    int price = 0;
    // Takes the highest price, not the sum: 20 and 50 give 50.
    for (auto& config : Config().addonConfigs) price = std::max(price, config->webRemovePrice);
    return price;
}

TimedGeneratorAddon* ObjectLogic::FindRecharging() const {
    for (auto& addon : addons)
        if (auto* timed = dynamic_cast<TimedGeneratorAddon*>(addon.get()); timed && timed->CooldownActive())
            return timed;
    return nullptr;
}

ObjectData ObjectLogic::CollectObjectData() const {
    ObjectData data{stage, Type, {}};
    for (auto& addon : addons) addon->Save(data);
    return data;
}

} // namespace MergeGame
