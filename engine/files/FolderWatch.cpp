#include "engine/files/FolderWatch.h"

#include <sys/inotify.h>
#include <unistd.h>
#include <utility>

namespace Engine {

FolderWatch::FolderWatch(const std::string& folder, std::function<void()> changed)
    : changes(inotify_init1(IN_CLOEXEC)), watch(inotify_add_watch(changes, folder.c_str(), IN_MOVED_TO)) {
    if (watch < 0) return;
    watching = std::thread([changes = changes, changed = std::move(changed)] {
        alignas(inotify_event) char events[4096];
        for (ssize_t size; (size = read(changes, events, sizeof events)) > 0;) {
            for (const char* at = events; at < events + size;) { // several events may have arrived
                const auto& event = *reinterpret_cast<const inotify_event*>(at);
                if (event.mask & IN_IGNORED) return; // the destructor has ended the watch
                at += sizeof event + event.len;
            }
            changed();
        }
    });
}

FolderWatch::~FolderWatch() {
    if (watching.joinable()) {
        inotify_rm_watch(changes, watch);
        watching.join();
    }
    if (changes >= 0) close(changes);
}

} // namespace Engine
