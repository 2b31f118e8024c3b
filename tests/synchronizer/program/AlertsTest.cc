/*
 * Checks that news from several feeds reaches the desktop as one notification with the right
 * counts. Desktop starts a private message bus, takes the name of the notification service there
 * and answers Notify calls in a filter. The filter runs on a thread of GDBus while the test reads
 * the texts, so a mutex guards them. Desktop must exist before the program starts, because it sets
 * the bus address in the environment.
 */
#include <gio/gio.h>

#include <mutex>

#include "synchronizer/shared/FeedNames.h"
#include "tests/support/DAVServer.h"
#include "tests/synchronizer/program/WithProgram.h"

namespace {

// A bus of its own, with a notification service that keeps the texts.
class Desktop {
 public:
  Desktop() : bus_(g_test_dbus_new(G_TEST_DBUS_NONE)) {
    g_test_dbus_up(bus_);  // sets the environment variable, too
    // An address can also lead to a plain peer. The second flag makes GDBus say Hello to the bus,
    // without which the bus would refuse the name request.
    const auto flags = GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                            G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
    connection_ =
        g_dbus_connection_new_for_address_sync(g_test_dbus_get_bus_address(bus_), flags, nullptr, nullptr, nullptr);
    // In place before the name is requested, so that no call can arrive unanswered.
    g_dbus_connection_add_filter(connection_, &take, this, nullptr);
    g_variant_unref(g_dbus_connection_call_sync(connection_, "org.freedesktop.DBus", "/org/freedesktop/DBus",
                                                "org.freedesktop.DBus", "RequestName",
                                                g_variant_new("(su)", "org.freedesktop.Notifications", 0u), nullptr,
                                                G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr));
  }
  ~Desktop() {
    g_dbus_connection_close_sync(connection_, nullptr, nullptr);
    g_object_unref(connection_);
    g_test_dbus_stop(bus_);
    g_object_unref(bus_);
  }

  Strings texts() {
    const std::scoped_lock lock(mutex_);
    return texts_;
  }

 private:
  // Runs for each message in either direction. Returning the message passes it on; returning null
  // means that it has been dealt with, and then the filter must release it.
  static GDBusMessage* take(GDBusConnection* connection, GDBusMessage* message, gboolean isIncoming, void* data) {
    const char* const member = g_dbus_message_get_member(message);
    if (!isIncoming || !member || member != std::string("Notify")) return message;
    auto& self = *static_cast<Desktop*>(data);
    const char* text = nullptr;
    // Argument 4 of Notify is the body, after the application's name, the replaced id, the icon
    // and the summary. The text still belongs to the message, so it is copied before the message
    // is released.
    g_variant_get_child(g_dbus_message_get_body(message), 4, "&s", &text);
    {
      const std::scoped_lock lock(self.mutex_);
      self.texts_.emplace_back(text);
    }
    GDBusMessage* const reply = g_dbus_message_new_method_reply(message);
    // The caller expects the id of its notification, and any number but 0 will do.
    g_dbus_message_set_body(reply, g_variant_new("(u)", 1u));
    g_dbus_connection_send_message(connection, reply, G_DBUS_SEND_MESSAGE_FLAGS_NONE, nullptr, nullptr);
    g_object_unref(reply);
    g_object_unref(message);
    return nullptr;
  }

  GTestDBus* const bus_;
  GDBusConnection* connection_;
  std::mutex mutex_;
  Strings texts_;
};

using AlertsTest = WithProgram;

TEST_F(AlertsTest, whatHasComeIsToldInOneMessage) {
  Desktop desktop;
  const DAVServer server;
  BareViewer& viewer = start();
  Strings feeds;
  for (const std::string name : {"a.xml", "b.xml"}) {
    server.put(name, feedWithItems({"old"}));
    feeds.push_back(viewer.subscribe(server.url(name)));
    // The first items must have been read before the file changes, or "old" would not be known
    // when "new" comes.
    ASSERT_EQ(viewer.status(feeds.back()), "200");
    server.put(name, feedWithItems({"old", "new"}));
  }
  server.put("folder/c.xml", feedWithItems({"old"}));
  const std::string folder = viewer.subscribe(server.url("folder/"));
  ASSERT_EQ(viewer.status(folder), "207");
  ASSERT_EQ(viewer.status(viewer.idOf(server.url("folder/c.xml"))), "200");
  // The file is new in a folder that is already subscribed to, so its only item counts as news,
  // unlike that of c.xml, which was there from the start.
  server.put("folder/d.xml", feedWithItems({"the first of somebody new"}));
  EXPECT_EQ(viewer.sync(folder), "207");
  for (const std::string& feed : feeds) EXPECT_EQ(viewer.sync(feed), "200");

  // Comments that the person has written on another computer are no news.
  const std::string reviews =
      viewer.ask("CreateRootResource", {{"urn", kCollaborationRootURN}}).getParameterValue("id");
  viewer.ask("NoteOwnFeed", {{"url", server.url("review/own.xml")}});
  for (const std::string name : {"review/own.xml", "review/others.xml"}) {
    server.put(name, feedWithItems({"old"}));
    const std::string feed = viewer.add(reviews, server.url(name));
    ASSERT_EQ(viewer.status(feed), "200");
    server.put(name, feedWithItems({"old", "new"}));
    EXPECT_EQ(viewer.sync(feed), "200");
  }
  ASSERT_TRUE(eventually([&] { return !desktop.texts().empty(); }));
  // The three items are "new" in a.xml and in b.xml and the one in d.xml. The one comment is from
  // others.xml, as own.xml does not count. Comparing with a list of one text also shows that there
  // was no second message.
  EXPECT_EQ(desktop.texts(), Strings{"1 new or changed comment in your reviews, 3 new items in your subscriptions"});
}

}  // namespace
