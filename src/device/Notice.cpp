/*
 * Sends notices and a number to the desktop over the session bus, and learns of clicks in two
 * ways. showNotice returns once the notice is out and keeps its number in shared state, where a
 * filter on the connection's thread finds it and calls the function set by hearOpenedNotices. That
 * function has to be set before the notice is sent, since otherwise the notice offers no action to
 * click. isNoticeOpened instead runs the main loop itself until its own notice ends. Away from
 * Linux nothing is shown and the answers are false.
 */
#include "device/Notice.h"

#include <filesystem>
#include <mutex>
#include <set>
#include <utility>

#ifdef __linux__
#include <gio/gio.h>
#endif

namespace tilvora {

#ifdef __linux__

namespace {

constexpr const char *SERVICE = "org.freedesktop.Notifications", *PLACE = "/org/freedesktop/Notifications";
constexpr int PATIENCE = 3000;  // milliseconds

std::mutex hearing;  // guards the next two
std::function<void()> opened;
std::set<guint32> shown;  // the desktop tells of everybody's notices

/// Null when there is none. It stays open: docks forget a number with the connection, and clicks come later.
GDBusConnection* sessionBus() {
    // Set once, also when several threads come first together. A failure stays too: the null is
    // kept, and later notices answer false without another try.
    static GDBusConnection* const BUS = [] {
        GDBusConnection* bus = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
        // GLib ends the process by default when this shared connection closes; the game must
        // outlive its session bus.
        if (bus) g_dbus_connection_set_exit_on_close(bus, FALSE);
        return bus;
    }();
    return BUS;
}

/// On the connection's own thread, for all that comes and goes there.
GDBusMessage* onMessage(GDBusConnection*, GDBusMessage* message, gboolean isIncoming, gpointer) {
    // The filter sees all traffic in both directions, so it has to hand each message on. Answering
    // null would drop it, and isNoticeOpened would not get its signal.
    if (!isIncoming || g_strcmp0(g_dbus_message_get_member(message), "ActionInvoked") != 0) return message;
    GVariant* body = g_dbus_message_get_body(message);
    if (!body || !g_variant_is_of_type(body, G_VARIANT_TYPE("(us)"))) return message;
    guint32 number = 0;
    g_variant_get(body, "(u&s)", &number, nullptr);
    const std::lock_guard lock(hearing);
    // With 7 in the set, a click on 7 erases it and calls the function once; a click on another
    // program's 9 erases nothing. The lock is held during the call, so the function must not call
    // showNotice or hearOpenedNotices itself.
    if (shown.erase(number) > 0 && opened) opened();
    return message;
}

void hearClicks(GDBusConnection* bus) {
    g_dbus_connection_add_filter(bus, onMessage, nullptr, nullptr);
    GVariant* wanted = g_variant_new("(s)", "type='signal',interface='org.freedesktop.Notifications'");
    // A filter sees only what the bus delivers, and signals need this match for that. The answer
    // is not awaited: the request leaves on the same connection before the first Notify, so the
    // bus handles it first.
    g_dbus_connection_call(bus, "org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus", "AddMatch",
                           wanted, nullptr, G_DBUS_CALL_FLAGS_NONE, PATIENCE, nullptr, nullptr, nullptr);
}

/// A notice that this program waits for.
struct Awaited {
    guint32 number = 0;
    bool isThere = true, isOpened = false;
};

void onEnd(GDBusConnection*, const gchar*, const gchar*, const gchar*, const gchar* event, GVariant* words,
           gpointer awaited) {
    Awaited& notice = *static_cast<Awaited*>(awaited);
    guint32 number = 0;
    // The pattern takes any pair that begins with a number, so it fits both the click and the
    // closing. Another shape leaves 0, which is no number that is waited for.
    if (g_variant_is_of_type(words, G_VARIANT_TYPE("(u*)"))) g_variant_get_child(words, 0, "u", &number);
    if (number != notice.number) return;
    // A click sets isOpened and thereby ends the wait. A closing ends it with isOpened as it was,
    // and any other event changes neither.
    notice.isOpened |= g_strcmp0(event, "ActionInvoked") == 0;
    notice.isThere &= !notice.isOpened && g_strcmp0(event, "NotificationClosed") != 0;  // there are other events
}

// Without this the wait would never end when the notification service quits, as nobody would then
// report the closing. It is also called when the name has no owner from the start.
void onServiceGone(GDBusConnection*, const gchar*, gpointer awaited) {
    static_cast<Awaited*>(awaited)->isThere = false;
}

/// The game's own.
std::string icon() {
    // With an error code nothing is thrown. If the link cannot be read, the path is empty and the
    // icon's becomes relative.
    std::error_code none;
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", none);
    return program.parent_path() / "app/art/tilvora.svg";
}

/// Answers the notice's number, 0 when nothing shows it. A click anywhere on it is told to those who hear clicks.
guint32 notify(GDBusConnection* bus, const std::string& title, const std::string& text, bool isHeard) {
    constexpr int AS_LONG_AS_USUAL = -1;
    GVariantBuilder actions, hints;
    g_variant_builder_init(&actions, G_VARIANT_TYPE("as"));
    g_variant_builder_init(&hints, G_VARIANT_TYPE("a{sv}"));
    g_variant_builder_add(&hints, "{sv}", "desktop-entry", g_variant_new_string("tilvora"));
    // Actions are a flat list of pairs, here the key "default" and its label. That key stands for
    // a click on the notice itself; without listeners the list stays empty.
    for (const char* word : {"default", "Tilvora"}) {
        if (isHeard) g_variant_builder_add(&actions, "s", word);
    }
    // Desktops may read the text as markup, so its special characters are escaped. The title is
    // plain by the standard and goes out as it is.
    gchar* words = g_markup_escape_text(text.c_str(), -1);
    // This uses up both builders, and the call below takes over the floating result, so only the
    // words and the reply are freed here.
    GVariant* call = g_variant_new("(susssasa{sv}i)", "Tilvora", 0U, icon().c_str(), title.c_str(), words, &actions,
                                   &hints, AS_LONG_AS_USUAL);
    GVariant* reply = g_dbus_connection_call_sync(bus, SERVICE, PLACE, SERVICE, "Notify", call, G_VARIANT_TYPE("(u)"),
                                                  G_DBUS_CALL_FLAGS_NONE, PATIENCE, nullptr, nullptr);
    g_free(words);
    guint32 number = 0;
    if (reply) {
        g_variant_get(reply, "(u)", &number);
        g_variant_unref(reply);
    }
    return number;
}

}  // namespace

// Waits for a click that is just being told, so the former function is no longer running once this
// returns.
void hearOpenedNotices(std::function<void()> itsOpened) {
    const std::lock_guard lock(hearing);
    opened = std::move(itsOpened);
}

bool showNotice(const std::string& title, const std::string& text) {
    GDBusConnection* const bus = sessionBus();
    if (!bus) return false;
    bool isHeard = false;
    // The lock ends with this block. The notice is sent without it, as that may take the whole
    // PATIENCE and would hold up the connection's thread.
    if (const std::lock_guard lock(hearing); opened) {
        static std::once_flag isHearing;
        std::call_once(isHearing, hearClicks, bus);
        isHeard = true;
    }
    const guint32 number = notify(bus, title, text, isHeard);
    const std::lock_guard lock(hearing);
    return number > 0 && shown.insert(number).second;
}

bool isNoticeOpened(const std::string& title, const std::string& text) {
    GDBusConnection* const bus = sessionBus();
    if (!bus) return false;
    Awaited notice;
    // What comes from now on waits until the loop reads it.
    const guint events = g_dbus_connection_signal_subscribe(bus, nullptr, SERVICE, nullptr, PLACE, nullptr,
                                                            G_DBUS_SIGNAL_FLAGS_NONE, onEnd, &notice, nullptr);
    // onEnd runs only inside the loop's iterations below, so the number is set before any signal
    // is compared with it, even for a click that came at once.
    notice.number = notify(bus, title, text, true);
    const guint service = g_bus_watch_name_on_connection(bus, SERVICE, G_BUS_NAME_WATCHER_FLAGS_NONE, nullptr,
                                                         onServiceGone, &notice, nullptr);
    while (notice.number > 0 && notice.isThere) g_main_context_iteration(nullptr, TRUE);
    // Both registrations hold the address of the local notice, so they must end before it does.
    g_bus_unwatch_name(service);
    g_dbus_connection_signal_unsubscribe(bus, events);
    return notice.isOpened;
}

void showCount(const std::atomic<int>& count) {
    static std::mutex turns;  // so that the last call shows the last number
    const std::lock_guard turn(turns);
    GDBusConnection* const bus = sessionBus();
    if (!bus) return;
    GVariantBuilder look;
    g_variant_builder_init(&look, G_VARIANT_TYPE("a{sv}"));
    // Read only within the turn: if two threads set 3 and then 4 and both call, whoever comes
    // second reads 4, whichever thread it is.
    g_variant_builder_add(&look, "{sv}", "count", g_variant_new_int64(count));
    g_variant_builder_add(&look, "{sv}", "count-visible", g_variant_new_boolean(count > 0));
    g_dbus_connection_emit_signal(bus, nullptr, "/com/canonical/unity/launcherentry/1",
                                  "com.canonical.Unity.LauncherEntry", "Update",
                                  g_variant_new("(sa{sv})", "application://tilvora.desktop", &look), nullptr);
    // Emitting only queues the signal; this waits until it has been written out.
    g_dbus_connection_flush_sync(bus, nullptr, nullptr);
}

#else

bool showNotice(const std::string&, const std::string&) {
    return false;
}
bool isNoticeOpened(const std::string&, const std::string&) {
    return false;
}
void hearOpenedNotices(std::function<void()>) {}
void showCount(const std::atomic<int>&) {}

#endif

}  // namespace tilvora
