#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <QVariant>
#include <set>

class ViewController;
struct ContactStateVo;

// A handful of values that screens and services share while the program runs; nothing is written to disk. Any
// thread, and nobody sees a collection that somebody else is changing.
class SingletonObject {
 public:
  // Person ids.
  class PersonSet {
   public:
    void insert(qint64 personId);
    void remove(qint64 personId);
    bool contains(qint64 personId) const;
    void clear();

   private:
    mutable std::mutex mutex_;
    std::set<qint64> ids_;
  };

  // What screens leave for their next visit, by a text of their own.
  class Values {
   public:
    void set(const QString& key, const QVariant& value);
    QVariant value(const QString& key) const;
    QVariant take(const QString& key);  // and forgets it

   private:
    mutable std::mutex mutex_;
    std::map<QString, QVariant> values_;
  };

  // 0 no network, 1 Wi-Fi, 2 mobile network.
  static void setQNetWorkStatus(int status);
  static int getWNetWorkStatus();

  // Screens name themselves when they are about to appear, and nobody when they are about to go.
  static void setCurrentController(std::shared_ptr<ViewController> controller);
  static std::shared_ptr<ViewController> getCurrentController();

  // Presence by person, as last heard. Once a partner's state 1 has ended, automatic replies give notice
  // again.
  static std::map<qint64, int> getStatesCache();
  static void clearStateCache();
  static void updateStateWithContactStateVo(const ContactStateVo& record);
  static void updateStateWithState(int state, qint64 personId);
  static std::optional<int> getStateWithId(qint64 personId);

  // Partners whose automatic replies give neither sound nor banner.
  static PersonSet& getNoNoticeButtonSet();
  // Local send times of messages by the message's store identifier, and the like.
  static Values& sendDateDic();

  // The server's clock less this one's, in seconds.
  static qint64 diffValue();
  static void setDiffValue(qint64 seconds);
};
