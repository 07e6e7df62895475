/*
 * Waits on a thread for inotify to report names that are moved into a folder, and calls `onChange`
 * once for each batch of events. The destructor ends the thread by removing the watch.
 */
#include "engine/files/FolderWatch.h"

#include <sys/inotify.h>
#include <unistd.h>
#include <utility>

namespace Engine {

// If inotify can't be started, the descriptor is -1 and adding the watch fails too, so one check
// of `watch` covers both.
FolderWatch::FolderWatch(const std::string& folder, std::function<void()> onChange)
    : descriptor(inotify_init1(IN_CLOEXEC)), watch(inotify_add_watch(descriptor, folder.c_str(), IN_MOVED_TO)) {
    if (watch < 0) return;
    watcher = std::thread([descriptor = descriptor, onChange = std::move(onChange)] {
        alignas(inotify_event) char events[4096];
        for (ssize_t size; (size = read(descriptor, events, sizeof events)) > 0;) {
            for (const char* position = events; position < events + size;) { // several events may have arrived
                const auto& event = *reinterpret_cast<const inotify_event*>(position);
                if (event.mask & IN_IGNORED) return; // the destructor has ended the watch
                // An event is followed by a name of varying length.
                position += sizeof event + event.len;
            }
            onChange();
        }
    });
}

FolderWatch::~FolderWatch() {
    if (watcher.joinable()) {
        // Removing the watch sends IN_IGNORED, which wakes the thread from read(). The descriptor
        // must stay open until the thread has ended. `onChange` must not destroy this object, as
        // the thread would then wait for itself.
        inotify_rm_watch(descriptor, watch);
        watcher.join();
    }
    if (descriptor >= 0) close(descriptor);
}

} // namespace Engine
