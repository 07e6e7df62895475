/*
 * Keeps data sources by identifier and runs an action over all of them. SaveAll, CloseAll and
 * DeleteAll go through EnumerateSafety, which looks each source up again before it acts on it. A
 * source that has left the hub by then is passed over and does not count as a failure.
 */
#include "sdk/storage/DataSourceHub.h"

#include "engine/app/Log.h"

#include <stdexcept>

namespace Modules::Vorrel {

DataSource& DataSourceHub::Add(std::unique_ptr<DataSource> source) {
    if (sources.contains(source->identifier))
        throw std::invalid_argument("There is a data source '" + source->identifier + "' already");
    // std::move only casts, so `source` still holds the object when its identifier is read for the
    // key.
    return *(sources[source->identifier] = std::move(source));
}

std::unique_ptr<DataSource> DataSourceHub::Remove(const DataSource& source) {
    const auto found = sources.find(source.identifier);
    // Another source under the same identifier stays: the object itself has to match.
    if (found == sources.end() || found->second.get() != &source) return nullptr;
    auto removed = std::move(found->second);
    sources.erase(found);
    return removed;
}

DataSource* DataSourceHub::GetDataSource(std::string_view identifier) const {
    const auto found = sources.find(identifier);
    return found == sources.end() ? nullptr : found->second.get();
}

template <class Act>
bool DataSourceHub::EnumerateSafety(const char* methodName, Act act) {
    std::vector<std::string> identifiers; // models may add and remove sources while they are saved
    for (auto& [identifier, source] : sources) identifiers.push_back(identifier);
    bool succeeded = true;
    for (auto& identifier : identifiers) {
        DataSource* const source = GetDataSource(identifier);
        if (!source) continue;
        // Stays false if the action does not come to its end, which then counts as a failure.
        bool done = false;
        Engine::Guarded(methodName + (" of the data source '" + identifier + "'"), [&] { done = act(*source); });
        succeeded &= done;
    }
    return succeeded;
}

bool DataSourceHub::SaveAll() {
    // Save() answers false when nothing is loaded, which is no failure here.
    return EnumerateSafety("SaveAll", [](DataSource& source) { return !source.IsLoaded() || source.Save(); });
}

bool DataSourceHub::CloseAll(bool save) {
    return EnumerateSafety("CloseAll", [&](DataSource& source) {
        source.Close(save);
        return true;
    });
}

bool DataSourceHub::DeleteAll() {
    return EnumerateSafety("DeleteAll", [](DataSource& source) {
        source.Delete();
        return true;
    });
}

} // namespace Modules::Vorrel
