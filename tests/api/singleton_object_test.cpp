#include "api/singleton_object.h"

#include <gtest/gtest.h>

namespace {

TEST(SingletonObject, APartnerBackFromStateOneGivesNoticeAgain) {
  auto& silent = SingletonObject::getNoNoticeButtonSet();
  SingletonObject::clearStateCache();
  EXPECT_EQ(SingletonObject::getStateWithId(7), std::nullopt);
  silent.insert(7);
  for (const int state : {3, 0, 1}) SingletonObject::updateStateWithState(state, 7);
  EXPECT_TRUE(silent.contains(7)) << "state 1 has only begun";
  SingletonObject::updateStateWithState(3, 7);
  EXPECT_FALSE(silent.contains(7));
  EXPECT_EQ(SingletonObject::getStateWithId(7), 3);
  SingletonObject::clearStateCache();
}

TEST(SingletonObject, KeepsValuesUntilTheyAreTaken) {
  auto& values = SingletonObject::sendDateDic();
  values.set("message", 12.5);
  EXPECT_EQ(values.value("message"), 12.5);
  EXPECT_EQ(values.take("message"), 12.5);
  EXPECT_FALSE(values.take("message").isValid());
}

}  // namespace
