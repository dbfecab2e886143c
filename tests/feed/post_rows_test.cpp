#include "api/services/advertising/ad_pictures.h"
#include "feed/detail/circle_detail_cell.h"
#include "feed/detail/circle_detail_model.h"
#include "feed/detail/circle_zan_model.h"
#include "feed/lists/circle_delegate_object.h"
#include "feed/lists/circle_header_view.h"
#include "feed/lists/post_window.h"
#include "feed/notices/singel_message_view.h"
#include "feed/person/person_circle_cell.h"
#include "feed/timeline/circle_ad_cell.h"
#include "feed/timeline/circle_cell.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "service/web/http_server.h"
#include "store/conversations/message_no_hint.h"
#include "store/feed/circle_links.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "store/feed/feed_store_test.h"
#include "store/feed/message_list.h"
#include "store/feed/un_recv_dong_tai_list.h"
#include "support/built_program.h"
#include "support/screen_driver.h"
#include "transfer/file_translation.h"
#include "ui_kit/advertising/ad_banner_view.h"
#include "utilities/dates.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <gmock/gmock.h>

#include <QBuffer>
#include <QRandomGenerator>

namespace {

class PostRows : public FeedStoreTest {
 protected:
  ~PostRows() override { Model::forgetAll(); }

  QString prose(int mostPieces) {
    static const QStringList kPieces{"今天下午的评审改到三点半，",
                                     "地点不变。",
                                     "Deployment finished without incident. ",
                                     "[/:WEIXIAO]",
                                     "[/:NOSUCH]",
                                     "👨‍👩‍👧",
                                     "\n",
                                     "www.yunshan.example/a/very/long/path/that/never/ends ",
                                     "13800138000 ",
                                     "Donaudampfschifffahrtsgesellschaftskapitänsmütze",
                                     "好"};
    QString text;
    for (int count = chance.bounded(mostPieces + 1); count > 0; --count)
      text += kPieces[chance.bounded(int(kPieces.size()))];
    return text;
  }

  DongtaiSinglePacket randomPost(quint32 sid) {
    DongtaiSinglePacket packet =
        post(sid, 1 + chance.bounded(4U), prose(9), chance.bounded(10));  // of 4 only the number is known
    DongtaiPacketContent& content = *packet.dongtaiPacketContent;
    content.create_time -= 1U << chance.bounded(27);
    if (chance.bounded(3) == 0) content.atids = {{0, 2}};
    if (chance.bounded(3) == 0) content.source_sid = chance.bounded(sid);
    if (chance.bounded(3) == 0) content.is_position = 0;
    content.positionPacket.location = QString("浙江省，杭州市，").repeated(1 + chance.bounded(4));
    for (quint32 i = chance.bounded(14U); i > 0; --i)
      packet.dongtaiPacketComments << like(sid * 100 + i, 9 + i);
    for (quint32 i = chance.bounded(4U); i > 0; --i) {
      packet.dongtaiPacketComments << comment(sid * 100 + 50 + i, 1 + chance.bounded(3U), prose(4));
      packet.dongtaiPacketComments.last().content.replyId = chance.bounded(3U);
    }
    return packet;
  }

  // All that shows something by itself, with its box in the cell.
  static void collect(View& view, const View& cell, QList<std::pair<View*, QRectF>>& boxes) {
    if (view.isHidden()) return;
    const auto* label = dynamic_cast<CircleLabel*>(&view);
    if (label && label->model()) {
      const LabelModel& model = *label->model();
      if (model.shownText().isEmpty()) return;
      // The text engine may let a full line end a fraction of a point beyond its room; labels don't clip.
      EXPECT_TRUE(
          label->bounds().adjusted(-0.1, -0.1, 1, 0.1).contains(label->linesRect().adjusted(0, 0, 0.01, 0)))
          << model.text().toStdString() << " needs " << label->linesRect().width() << " x "
          << label->linesRect().height() << " of " << label->width() << " x " << label->height();
      EXPECT_TRUE(model.style.lineBreak == LineBreak::kTruncateTail ||
                  !model.layout(label->width()).isTruncated())
          << model.text().toStdString();
    }
    if (const auto* plain = dynamic_cast<Label*>(&view); plain && !label) {
      EXPECT_FALSE(plain->isTruncated()) << plain->text().toStdString();
    }
    const bool isLeaf = !view.shownText().isEmpty() || dynamic_cast<Button*>(&view) ||
                        dynamic_cast<CustomImageView*>(&view) || dynamic_cast<AvatarView*>(&view);
    if (isLeaf) return boxes.append({&view, view.convert(view.bounds(), &cell)});
    for (const auto& subview : view.subviews()) collect(*subview, cell, boxes);
  }

  static void check(PostCell& cell, const ArticleModel& model) {
    cell.setFrame({QPointF(), model.size});
    cell.layoutIfNeeded();
    QList<std::pair<View*, QRectF>> boxes;
    collect(cell, cell, boxes);
    double bottom = 0;
    qsizetype pictures = 0;
    for (qsizetype i = 0; i < boxes.size(); ++i) {
      const auto& [view, box] = boxes[i];
      EXPECT_TRUE(cell.bounds().contains(box)) << view->shownText().toStdString();
      bottom = std::max(bottom, box.bottom());
      pictures += dynamic_cast<CustomImageView*>(view) ? 1 : 0;
      for (qsizetype k = 0; k < i; ++k) {
        const bool isDate =
            box.right() < 58 && dynamic_cast<PersonCircleCell*>(&cell);  // day and month interlock
        EXPECT_TRUE(isDate || !box.adjusted(0.1, 0.1, -0.1, -0.1).intersects(boxes[k].second))
            << view->shownText().toStdString() << " lies on " << boxes[k].first->shownText().toStdString();
      }
    }
    EXPECT_LT(cell.height() - bottom, 36) << "room that nothing uses";
    EXPECT_EQ(pictures,
              model.imageCount() + (model.sourceModel ? model.sourceModel->fileTranslations.size() : 0));
    EXPECT_EQ(cell.articleView()->articleLabel()->text(), model.articleModel->shownText());
  }

  QStringList replyLines(qint64 sid) {
    QStringList lines;
    for (const auto& line : CircleModel::modelWithDongTai(*stored(sid))->replyModels) lines << line->text();
    return lines;
  }
  // "甲 1" leads to the feed of person 1.
  static QStringList linksOf(const LabelModel& model) {
    QStringList links;
    for (const LabelLink& link : model.links()) {
      const QString personId = circle_links::parameter(QUrl(link.target), "personId");
      links << model.shownText().mid(link.range.location, link.range.length) +
                   (personId.isEmpty() ? "" : " " + personId);
    }
    return links;
  }

  QRandomGenerator chance{21};
};

TEST_F(PostRows, AnyPostFitsTheRowThatItsModelAsksForAlsoInACellThatWasUsedBefore) {
  for (int id = 10; id < 24; ++id) addPerson(id, QString("欧阳若曦").left(2 + id % 3));
  const auto timeline = std::make_shared<CircleCell>();
  const auto page = std::make_shared<PersonCircleCell>();
  const auto detail = std::make_shared<CircleDetailCell>();
  const quint32 count = std::max(80, qEnvironmentVariableIntValue("YARROWEN_RANDOM_POSTS"));
  for (quint32 sid = 1; sid <= count && !HasFailure(); ++sid) {
    SCOPED_TRACE(sid);
    push({randomPost(sid)});
    const DongTai& post = *stored(sid);
    timeline->setDongTai(post);
    check(*timeline, *CircleModel::modelWithDongTai(post));
    page->setDongTai(post);
    check(*page, *PersonCircleModel::modelWithDongTai(post));
    detail->setDongTai(post);
    check(*detail, *CircleDetailModel::modelWithDongTai(post));
  }
}

TEST_F(PostRows, HeightsAreThoseOfTheDesign) {
  push({post(1, 2, "一"), post(2, 2, "一", 4), post(3, 2, "一\n二\n三\n四\n五\n"),
        post(4, 2, "一\n二\n三\n四\n五\n六"), post(5, 2, "一", 12)});
  save([](SaveContext& save) {  // a cover of person 1 is no picture of post 1
    auto* cover = save.create<FileTranslation>();
    cover->setType(feed::kCircleCover);
    cover->setSId(1);
  });
  const double around = 17 + 14 + 18 + 10;
  for (const auto& [sid, body] : {std::pair(1, 17), {2, 17 + 144}, {3, 84}, {4, 43}, {5, 17 + 214}}) {
    EXPECT_EQ(CircleModel::modelWithDongTai(*stored(sid))->size.height(), around + body) << sid;
    EXPECT_EQ(PersonCircleModel::modelWithDongTai(*stored(sid))->size.height(), std::max(60, 37 + body))
        << sid;
  }
  EXPECT_TRUE(CircleModel::modelWithDongTai(*stored(4))->isLongArticle);
  EXPECT_FALSE(CircleDetailModel::modelWithDongTai(*stored(4))->isLongArticle);
}

TEST_F(PostRows, ALongPostIsCutToItsFirstWordsAndNotToABlankLine) {
  push({post(1, 2, "月报\n一\n二\n三\n四\n五"), post(2, 2, "\n 　\n月报\n一\n二\n三\n四\n五")});
  const auto line = [this](qint64 sid) {
    return CircleModel::modelWithDongTai(*stored(sid))->articleModel->layout(262).size();
  };
  EXPECT_EQ(line(2), line(1));
}

TEST_F(PostRows, OfMoreThanAHundredWhoLikeItTheLastIsNamedBehindDots) {
  save([](SaveContext& save) {
    for (int i = 1; i <= 101; ++i) {
      auto* person = save.create<Person>();
      person->setPersonId(100 + i);
      person->setName(QString("人%1").arg(i));
    }
  });
  DongtaiSinglePacket packet = post(1, 2, "文");
  for (quint32 i = 1; i <= 100; ++i)
    packet.dongtaiPacketComments.append({.type = 1, .sid = i, .updateTime = now() - i, .authorId = 100 + i});
  push({packet});
  EXPECT_TRUE(replyLines(1).first().endsWith("人98，人99，人100"));
  push({{.sid = 1,
         .dongtaiPacketComments = {{.type = 1, .sid = 101, .updateTime = now() - 101, .authorId = 201}}}});
  EXPECT_TRUE(replyLines(1).first().startsWith("     人1，人2，"));
  EXPECT_TRUE(replyLines(1).first().endsWith("人97，人98 ... 人101"));
  const auto faces = CircleZanModel::modelWithDongTai(*stored(1));
  EXPECT_THAT(faces->dongTaiZans.mid(97), testing::ElementsAre(198, CircleZanModel::kMore, 201));
  EXPECT_EQ(faces->size.height(), 722);
}

TEST(CircleLinks, CarryTheirValuesUnharmed) {
  using namespace circle_links;
  const QUrl post = pushUrlToCircleDetail(5'000'000'000);
  EXPECT_EQ(post.scheme() + ' ' + post.host() + ' ' + parameter(post, "action"),
            "yw nav CircleDetailViewController");
  EXPECT_EQ(parameter(post, "dongTaiID"), "5000000000");
  EXPECT_TRUE(pushUrlToPersonCircle(0).isEmpty());

  // A label keeps its links as texts.
  const QString address = "http://127.0.0.1/a?b=1&title=x%26y+z#c", title = "100% 新品 &showtitle=1";
  const QUrl page(gotoUrl(address, title, false).toString());
  EXPECT_EQ(parameter(page, "detailUrl"), address);
  EXPECT_EQ(parameter(page, "title"), title);
  EXPECT_EQ(parameter(page, "showtitle"), "0");
}

TEST_F(PostRows, ACommentOfSomebodyUnknownIsNotShownAndNothingIsDeleted) {
  DongtaiSinglePacket packet = post(1, 2, "文");
  packet.dongtaiPacketComments = {comment(5, 9, "谁"), comment(6, 3, "[/:WEIXIAO]好")};
  packet.dongtaiPacketComments.last().content.replyId = 2;
  packet.dongtaiPacketComments.last().content.atIds = {{11, 1}};
  push({packet});
  EXPECT_THAT(replyLines(1), testing::ElementsAre("周一回复陈默:[/:WEIXIAO]@林月好"));
  EXPECT_THAT(linksOf(*CircleModel::modelWithDongTai(*stored(1))->replyModels.front()),
              testing::UnorderedElementsAre("周一 3", "陈默 2", "@林月 1"));
  ManualClock::settle();
  EXPECT_EQ(main().count<DongTaiComment>(), 2);
}

TEST_F(PostRows, ANameLeadsToItsPersonWhateverItBecomes) {
  DongtaiSinglePacket packet = post(1, 3, "见https://a.cn/1");
  packet.dongtaiPacketContent->atids = {{15, 1}, {15, 2}};
  packet.dongtaiPacketComments = {comment(5, 3, "13900139000")};
  push({packet});
  EXPECT_THAT(linksOf(*CircleModel::modelWithDongTai(*stored(1))->articleModel),
              testing::UnorderedElementsAre("https://a.cn/1", "@林月 1", "@陈默 2"));
  save([](SaveContext& save) {
    const QStringList names{"Amy.Li", "Kevin.Chen", "13800138000"};
    for (int id = 1; id <= 3; ++id) save.first<Person>({"personId = %d", id})->setName(names[id - 1]);
  });
  Model::forgetAll();
  const auto model = CircleModel::modelWithDongTai(*stored(1));
  EXPECT_THAT(linksOf(*model->articleModel),
              testing::UnorderedElementsAre("https://a.cn/1", "@Amy.Li 1", "@Kevin.Chen 2"));
  EXPECT_THAT(linksOf(*model->replyModels.front()),
              testing::UnorderedElementsAre("13800138000 3", "13900139000"));
}

TEST_F(PostRows, TheWindowGrowsByPagesToAHundredAndLeavesOutWhomTheUserHides) {
  QList<DongtaiSinglePacket> posts;
  for (quint32 sid = 1; sid <= 160; ++sid) posts << post(sid, sid % 4 == 0 ? 3 : 2, "文");
  push(posts);
  const auto pages = [this](qint64 author) {
    PostWindow window(author);
    QList<int> counts;
    do {
      counts << main().count<DongTai>(window.predicate());
    } while (window.loadMore());
    return counts;
  };
  EXPECT_THAT(pages(3), testing::ElementsAre(15, 30, 40));
  EXPECT_THAT(pages(0), testing::ElementsAre(15, 30, 45, 60, 75, 90, 100));
  save([](SaveContext& save) {
    auto* hidden = save.create<MessageNoHint>();
    hidden->setType(4);
    hidden->setChatId(2);
    save.remove(save.first<DongTai>("sId = 80"));
    auto* announced = save.create<UnRecvDongTaiList>();  // and never sent
    announced->setSId(80);
    announced->setAuthorId(3);
    announced->setType(1);
  });
  EXPECT_THAT(pages(0), testing::ElementsAre(15, 29, 39));
}

TEST_F(PostRows, AdvertisementsTakeEveryNinthRowAndLeadToTheirPage) {
  save([](SaveContext& save) {
    for (int i = 1; i <= 5; ++i) {
      auto* ad = save.create<DongTaiAdMsg>();
      ad->setSid(i);
      ad->setName("云杉");
      ad->setContent(" ");
      ad->setDetailUrl("http://a.example/?x=1&y=%20");
      ad->setAttachments("http://127.0.0.1:1/1|http://127.0.0.1:1/2|");
    }
  });
  for (quint32 sid = 1; sid <= 11; ++sid) push({post(sid, 2, "文")});
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 400));
  const auto source = std::make_shared<CircleDelegateObject>();
  source->setup(*table, {accountStore().live<DongTai>(), accountStore().live<DongTaiAdMsg>()});
  ASSERT_EQ(table->numberOfRows(0), 13);
  for (int row = 0; row < 13; ++row)
    EXPECT_EQ(dynamic_cast<DongTaiAdMsg*>(source->itemAtRow(row)) != nullptr, row == 2 || row == 11);

  const auto &posts = source->frcArray()[0], &advertisements = source->frcArray()[1];
  EXPECT_EQ(source->getOtherFrc(*posts), advertisements);
  EXPECT_EQ(source->getOtherFrc(*advertisements), posts);

  const auto& ad = *static_cast<DongTaiAdMsg*>(source->itemAtRow(2));
  const auto cell = std::make_shared<CircleAdCell>();
  cell->setDongTaiAdMsg(ad);
  const auto model = CircleModel::modelWithDongTaiAdMsg(ad);
  EXPECT_EQ(model->imageCount(), 2);
  check(*cell, *model);
  const QUrl link(model->authorModel->links().front().target);
  EXPECT_EQ(circle_links::parameter(link, "title"), ad.detailUrl());
  EXPECT_EQ(circle_links::parameter(link, "showtitle"), "1");
  const auto answers = std::make_shared<CircleCellDelegate>();
  bool isPressed = false;
  answers->didPressImageView = [&](PostCell&, int) { isPressed = true; };
  cell->delegate = answers;
  ScreenDriver phone;
  phone.show(cell);
  phone.tapView(*cell->articleView()->pictures().imageViews()[0]);
  EXPECT_FALSE(isPressed) << "the browser has nothing to show";
  const double body = 17 + 74;
  EXPECT_EQ(PersonCircleModel::modelWithDongTaiAdMsg(ad)->size.height(), 28 + body);
  EXPECT_EQ(CircleDetailModel::modelWithDongTaiAdMsg(ad)->size.height(), 24 + body);
}

TEST_F(PostRows, TheHeartOfTheFirstRowCountsAndTellsItsScreen) {
  const struct {
    quint32 author;
    bool isConfirmed;
    QList<quint32> likes;
    const char* title;
    bool isEnabled, isSelected;
  } cases[] = {{2, true, {}, "", true, false},
               {2, true, {9, 3}, "2", true, false},
               {2, true, {9, 1}, "2", true, true},
               {1, true, {9}, "1", false, false},
               {2, false, {}, "", false, false}};
  QStringList presses;
  const auto answers = std::make_shared<CircleCellDelegate>();
  answers->didPressLike = [&](PostCell&, bool wasSelected) { presses += wasSelected ? "back" : "like"; };
  quint32 sid = 100;
  for (const auto& c : cases) {
    DongtaiSinglePacket packet = post(++sid, c.author, "文");
    for (const quint32 who : c.likes) packet.dongtaiPacketComments << like(sid * 100 + who, who);
    push({packet});
    if (!c.isConfirmed) save([&](SaveContext& save) { save.take(stored(sid))->setState(feed::kSending); });
    CircleDetailCell cell;
    cell.delegate = answers;
    cell.setDongTai(*stored(sid));
    cell.setFrame({0, 0, 320, 100});
    cell.layoutIfNeeded();
    EXPECT_EQ(cell.likeBtn()->currentTitle(), c.title) << sid;
    EXPECT_EQ(cell.likeBtn()->isEnabled(), c.isEnabled) << sid;
    EXPECT_EQ(cell.likeBtn()->isSelected(), c.isSelected) << sid;
    EXPECT_EQ(cell.likeBtn()->frame().right(), cell.articleView()->frame().right());
    EXPECT_FALSE(cell.likeBtn()->superview()) << "the bar has the one that shows";
    cell.likeBtn()->sendActions(ControlEvent::kTouchUpInside);
  }
  EXPECT_EQ(presses.mid(0, 3), QStringList({"like", "like", "back"}));
}

TEST_F(PostRows, ANoticeTellsWhatWasDoneAlsoInARowThatWasUsedBefore) {
  DongtaiSinglePacket packet = post(1, 1, "早[/:WEIXIAO]");
  packet.dongtaiPacketComments = {comment(5, 2, "好看")};
  push({packet});
  const auto row = std::make_shared<SingelMessageView>(320);
  ScreenDriver phone;
  phone.show(row);
  const auto showsHeart = [&] {
    return std::ranges::any_of(row->subviews(), [](const auto& view) {
      return !view->isHidden() && view->frame().size() == QSizeF(15, 15);
    });
  };
  enum { kMention, kComment, kMentionInComment, kLike, kForward, kReply };
  const struct {
    int type, postId;
    MessageList::State state;
    const char* text;
  } cases[] = {{kLike, 1, MessageList::kShown, "陈默"},
               {kForward, 1, MessageList::kShown, "转发了我的动态"},
               {kComment, 1, MessageList::kShown, "好看"},
               {kLike, 1, MessageList::kShown, "陈默"},
               {kComment, 1, MessageList::kTargetGone, "该评论已被删除！"},
               {kReply, 9, MessageList::kTargetGone, "该动态已被删除！"},
               {kMentionInComment, 1, MessageList::kShown, "@我"}};
  qint64 sid = 0;
  for (const auto& c : cases) {
    save([&](SaveContext& save) {
      auto* notice = save.create<MessageList>();
      notice->setSId(++sid);
      notice->setType(c.type);
      notice->setDongTaiSId(c.postId);
      notice->setState(c.state);
      notice->setCommentSId(5);
      notice->setFromId(2);
    });
    row->setMessageList(*main().first<MessageList>({"sId = %lld", sid}));
    EXPECT_TRUE(phone.shows(c.text)) << c.text;
    EXPECT_EQ(showsHeart(), c.type == kLike) << c.text;
    EXPECT_EQ(phone.shows(QString("早") + EmoticonDic::kPlaceholder), c.postId == 1);
  }
}

TEST_F(PostRows, APersonsPageNamesTheYearOfOlderPosts) {
  push({post(1, 2, "文")});
  const auto cell = std::make_shared<PersonCircleCell>();
  ScreenDriver phone;
  phone.show(cell);
  for (const int years : {0, 1}) {
    phone.clock.setSince1970(*dates::dateFromString("2031-03-05 12:00:00") + years * 366 * 86400);
    save([&](SaveContext& save) {
      save.first<DongTai>()->setUpdateTime(*dates::dateFromString("2031-03-03 12:00:00") -
                                           kSecondsFrom1970To2001);
    });
    cell->setDongTai(*stored(1));
    EXPECT_TRUE(phone.texts().contains("03月"));
    EXPECT_EQ(phone.texts().contains("2031年"), years == 1);
  }
}

TEST_F(PostRows, ALabelPlacesItsLinesAndFindsLinksOfItsOwn) {
  const auto model = std::make_shared<LabelModel>();
  model->setText("abc");
  const double plain = model->layout(300).size().width();
  model->style.kern = 5;
  EXPECT_NEAR(model->layout(300).size().width(), plain + 3 * 5, 5.1);
  model->size = {300, 100};
  CircleLabel label;
  using Place = LinkLabel::VerticalAlignment;
  for (const auto& [place, top] :
       {std::pair{Place::kTop, 0.0}, {Place::kCenter, 41.6}, {Place::kBottom, 83.2}}) {
    model->verticalAlignment = place;
    label.setupWithLabelModel(model);
    EXPECT_NEAR(label.linesRect().top(), top, 0.1);
  }
  const auto names = std::make_shared<LabelModel>();
  names->setText("甲，乙");
  names->addPersonLink({0, 1}, 1);
  names->addPersonLink({2, 1}, 2);
  names->textInsets = {30, 0, 0, 0};
  names->size = {300, 20};
  label.setupWithLabelModel(names);
  ASSERT_EQ(label.pressPlaces().size(), 2);
  for (size_t i = 0; i < 2; ++i)
    EXPECT_EQ(label.linkAt(label.pressPlaces()[i].center()), &label.links()[i]) << "for the keys";

  const QString text = "见 www.yunshan.example 或 13800138000";
  label.setPlainText(text);
  EXPECT_TRUE(label.links().empty());
  label.setEnabledTextCheckingTypes({LabelLink::Kind::kPhoneNumber});
  label.setPlainText(text);
  ASSERT_EQ(label.links().size(), 1);
  EXPECT_EQ(label.links()[0].target, "13800138000");
}

TEST_F(PostRows, ALabelLeavesItsLinksToTheFinger) {
  const auto label = std::make_shared<CircleLabel>();
  label->setFrame({0, 100, 320, 20});
  label->setEnabledTextCheckingTypes({LabelLink::Kind::kPhoneNumber});
  label->setPlainText("13800138000");
  const auto opened = std::make_shared<LinkLabelDelegate>();
  QStringList heard;
  opened->didSelectLink = [&](LinkLabel&, const LabelLink&) { heard += "link"; };
  label->delegate = opened;
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->delegate = label->besideLinks();
  tap->addAction([&](GestureRecognizer&) { heard += "tap"; });
  label->addGestureRecognizer(tap);
  ScreenDriver phone;
  phone.show(label);
  phone.tap({20, 110});
  phone.tap({300, 110});
  EXPECT_EQ(heard, QStringList({"link", "tap"}));
}

TEST_F(PostRows, APictureThatIsReadTooLateIsNotShownForAnotherPost) {
  QImage picture(80, 80, QImage::Format_RGB32);
  picture.fill(Qt::red);
  images::saveToPath(picture, files::fullPathOfFile("1.png"));
  save([](SaveContext& save) { save.create<FileTranslation>()->setThumbFilePath("1.png"); });
  const auto view = std::make_shared<CustomImageView>();
  for (const bool isStillWanted : {false, true}) {
    view->setFileTranslation(main().first<FileTranslation>());
    if (!isStillWanted) view->setFileTranslation(nullptr);
    ManualClock::settle();
    EXPECT_EQ(view->hasPicture(), isStillWanted);
  }
}

TEST_F(PostRows, APictureOfAnAdvertisementFadesIn) {
  HttpServer http;
  QBuffer png;
  QImage picture(8, 8, QImage::Format_RGB32);
  picture.fill(Qt::red);
  picture.save(&png, "PNG");
  http.answer("/ad.png", [&](auto&) { return HttpServer::Response{.body = png.data()}; });
  const auto view = std::make_shared<CustomImageView>();
  view->setFrame({0, 0, 70, 70});
  ScreenDriver phone;
  phone.show(view);
  view->setStrFileTranslation(http.url("/ad.png").toString());
  ASSERT_TRUE(BuiltProgram::waitUntil([&] {
    phone.settle();
    return view->image().pixels().size() == QSize(8, 8);
  }));
  EXPECT_EQ(http.requests.last().headers["accept"], "image/*");
  EXPECT_NE(phone.pixel({35, 35}), QColor(Qt::red));
  phone.advance(1);
  EXPECT_EQ(phone.pixel({35, 35}), QColor(Qt::red));
}

TEST_F(PostRows, ABannerThatWasClosedComesBackTheNextDay) {
  QImage banner(600, 100, QImage::Format_RGB32);
  banner.fill(Qt::red);
  files::createFolder("ad");
  images::saveToPath(banner, ad_pictures::bannerFile());
  const auto header = std::make_shared<CircleHeaderView>(320, true);
  EXPECT_EQ(header->height(), 270);
  header->closeBanner();
  header->showBanner();
  EXPECT_EQ(header->height(), 210);
  UserDefaults::standard().set("kCloseBannerKey", 1);
  Accountx::currentAccount()->setLastCloseBanner(clock.now().addDays(-1));
  header->showBanner();
  EXPECT_FALSE(UserDefaults::standard().has("kCloseBannerKey"));
  EXPECT_EQ(header->height(), 270);

  images::saveToPath(banner.scaled(300, 50), ad_pictures::bannerFile());
  header->reloadBanner();
  const auto shown = std::ranges::find_if(header->subviews(), [](const auto& view) {
    return dynamic_cast<AdBannerView*>(view.get()) != nullptr;
  });
  EXPECT_EQ(static_cast<AdBannerView&>(**shown).imageContent->image().pixels().size(), QSize(300, 50));
}

}  // namespace
