#include "device/Notice.h"

#include <mutex>

#ifdef __linux__
#include <gio/gio.h>
#endif

namespace tilvora {

#ifdef __linux__

namespace {

/// Null when there is none.
GDBusConnection* sessionBus() {
    GDBusConnection* bus = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
    if (bus) g_dbus_connection_set_exit_on_close(bus, FALSE);
    return bus;
}

}  // namespace

bool showNotice(const std::string& title, const std::string& text) {
    constexpr const char* SERVICE = "org.freedesktop.Notifications";
    constexpr int PATIENCE = 3000, AS_LONG_AS_USUAL = -1;  // milliseconds
    GDBusConnection* bus = sessionBus();
    if (!bus) return false;
    gchar* words = g_markup_escape_text(text.c_str(), -1);
    GVariant* call =
        g_variant_new("(susssasa{sv}i)", "Tilvora", 0U, "", title.c_str(), words, nullptr, nullptr, AS_LONG_AS_USUAL);
    GVariant* reply = g_dbus_connection_call_sync(bus, SERVICE, "/org/freedesktop/Notifications", SERVICE, "Notify",
                                                  call, nullptr, G_DBUS_CALL_FLAGS_NONE, PATIENCE, nullptr, nullptr);
    g_free(words);
    if (reply) g_variant_unref(reply);
    g_object_unref(bus);
    return reply != nullptr;
}

void showCount(const std::atomic<int>& count) {
    static std::mutex turns;  // so that the last call shows the last number
    const std::lock_guard turn(turns);
    static GDBusConnection* const bus = sessionBus();  // docks forget the number with the connection
    if (!bus) return;
    GVariantBuilder look;
    g_variant_builder_init(&look, G_VARIANT_TYPE("a{sv}"));
    g_variant_builder_add(&look, "{sv}", "count", g_variant_new_int64(count));
    g_variant_builder_add(&look, "{sv}", "count-visible", g_variant_new_boolean(count > 0));
    g_dbus_connection_emit_signal(bus, nullptr, "/com/canonical/unity/launcherentry/1",
                                  "com.canonical.Unity.LauncherEntry", "Update",
                                  g_variant_new("(sa{sv})", "application://tilvora.desktop", &look), nullptr);
    g_dbus_connection_flush_sync(bus, nullptr, nullptr);
}

#else

bool showNotice(const std::string&, const std::string&) {
    return false;
}
void showCount(const std::atomic<int>&) {}

#endif

}  // namespace tilvora
