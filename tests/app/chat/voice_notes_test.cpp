#include "api/accountx.h"
#include "app/chat/chat_room.h"
#include "chat/history/history_view_controller.h"
#include "chat/input/voice/audio_controller.h"
#include "chat/input/voice/record_view.h"
#include "chat/screen/rows/message_files.h"
#include "platform/device/system_sound.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/image_view.h"
#include "service/messages/sample_messages.h"

namespace {

constexpr QPointF kButton(140, 546), kIndicator(160, 284);

class VoiceNotes : public ChatRoom {
 protected:
  void hold(double seconds) {
    if (chat().inputBar()->mode() != InputBar::kVoice) tap(*chat().inputBar()->voiceButton());
    phone.press(kButton);
    phone.advance(seconds);
  }
  void slide(const QPointF& to, double seconds) {
    phone.move(to);
    phone.advance(seconds);
  }
  void lift() {
    phone.release();
    phone.advance(0.3);
  }
  static qsizetype recordings() {
    return QDir(Accountx::absoluteRecvAudioPath()).entryList({"*.caf"}).size();
  }

  SampleMessages samples{service, library.path()};
};

TEST_F(VoiceNotes, AreRecordedWhileHeldAndPausedOverTheIndicator) {
  phone.type("第一行");
  hold(2.2);
  phone.keepPicture("chat-recording");
  EXPECT_LT(phone.pixel({4, 300}).lightness(), 170) << "the messages are dimmed";
  slide(kIndicator, 5);
  EXPECT_TRUE(phone.shows("松开手指，取消发送"));
  phone.keepPicture("chat-cancelling");
  slide({300, 500}, 1);  // to the right, as if to go back
  lift();
  phone.advance(1);
  EXPECT_EQ(last().content(), QString("[\\INSAUDIOID:%1][3]").arg(fileOf(last()).fileId()));
  EXPECT_TRUE(files::read(fileOf(last()).absolutePath())->startsWith("#!AMR\n"));
  EXPECT_TRUE(isOn(service.attachments, last()));
  const auto mark =
      std::dynamic_pointer_cast<ImageView>(cellOf(last()).baseView()->inUsingViewArray().front());
  ASSERT_TRUE(mark);
  EXPECT_EQ(mark->image().size(), mark->bounds().size()) << "a part of its last picture would be stretched";
  tap(last());
  ASSERT_EQ(sound.played.size(), 1u);
  EXPECT_EQ(sound.played[0].samples.left(16000), TestSound::tone(1).samples) << "the recording itself";

  phone.type("好");
  EXPECT_EQ(chat().inputBar()->mode(), InputBar::kText);
  EXPECT_EQ(chat().inputBar()->realContent(), "第一行好");
  chat().inputBar()->clearInputBar();
}

TEST_F(VoiceNotes, HoldNoSoundOfAMessageThatComesMeanwhile) {
  int sounds = 0;
  system_sound::setPlayer([&](const QString& name) { sounds += name == "msg"; });
  const auto receive = [&] {
    samples.send(SampleMessages::kVoice, other(), me());
    phone.advance(1);
  };
  hold(2);
  receive();
  EXPECT_EQ(sounds, 0);
  lift();
  receive();
  EXPECT_EQ(sounds, 1);
  system_sound::setPlayer({});
}

TEST_F(VoiceNotes, HoweverARecordingEndsTheScreenIsFreeAgain) {
  const struct {
    const char* name;
    std::function<void()> act;
    const char* sent;  // the end of its text
    const char* told;
  } cases[] = {
      {"a tap", [&] { hold(0.05); }, nullptr, "录音时间太短"},
      {"too short", [&] { hold(0.9); }, nullptr, "录音时间太短"},
      {"too short, and again at once", [&] { hold(0.5), lift(), hold(2.2); }, "[2]", nullptr},
      {"thrown away", [&] { hold(2), slide(kIndicator, 0.1); }, nullptr, nullptr},
      {"Esc", [&] { hold(2), phone.key(Qt::Key_Escape); }, nullptr, nullptr},
      {"too long", [&] { hold(62); }, "[60]", nullptr},
      {"locked",
       [&] {
         hold(2.5);
         postNotification(kApplicationWillResignActiveNotification);
         phone.advance(2);
         postNotification(kApplicationDidBecomeActiveNotification);
       },
       "[2]", nullptr},
      {"muted", [&] { sound.loudness = 0, hold(2), lift(), sound.loudness = 0.5; }, nullptr,
       "没有录到声音，请检查麦克风！"},
      {"unplugged", [&] { hold(1.5), sound.unplug(), phone.advance(2); }, "[1]", nullptr},
      {"no microphone", [&] { hold(2); }, nullptr, "启动录音失败"},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.name);
    const auto before = messages().size(), files = recordings();
    expected.act();
    lift();
    if (expected.told) EXPECT_TRUE(phone.shows(expected.told));
    phone.advance(2);
    EXPECT_EQ(messages().size(), before + bool(expected.sent));
    EXPECT_EQ(recordings(), files + bool(expected.sent));
    if (expected.sent) EXPECT_TRUE(last().content().endsWith(expected.sent));
    EXPECT_FALSE(phone.shows("取消发送"));
    EXPECT_TRUE(stack()->canDragBack());
  }
}

TEST_F(VoiceNotes, LeavingTheChatEndsRecordingAndPlayingButNoTransfer) {
  const auto before = recordings();
  service.fileProxy.setFaults({.stallAt = 10});
  chat().sendFileWithPath(library.addData("合同.doc", QByteArray(1000, 'x')));
  BaseChat& sending = last();
  hold(2);
  chat().back(true);
  phone.advance(1);
  lift();
  EXPECT_EQ(recordings(), before);
  EXPECT_FALSE(phone.shows("取消发送"));
  service.fileProxy.setFaults({});
  phone.advance(1);
  EXPECT_EQ(sending.state() & kOutcome, kArrived);

  samples.send(SampleMessages::kVoice, other(), me());
  router::openChatWithPerson(person("pengbo"));
  phone.advance(2);
  tap(last());
  EXPECT_TRUE(AudioSession::shared().isActive);
  chat().back(true);
  phone.advance(0.5);
  EXPECT_FALSE(AudioSession::shared().isActive);
}

TEST_F(VoiceNotes, OutliveTheNetworkButNotTheSession) {
  hold(1);
  Reachability::fix(NetworkKind::kNone);
  phone.advance(4.5);
  lift();
  phone.advance(1);
  EXPECT_TRUE(last().content().endsWith("[5]"));
  EXPECT_TRUE(last().state() & kChatStateFail);
  tap(last());
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(1);
  EXPECT_TRUE(AudioSession::shared().isActive);

  const auto signOut = [&] {
    main()->logoutAndBackToLogoWithoutNotice();
    phone.advance(1);
    EXPECT_FALSE(AudioSession::shared().isActive);
    EXPECT_FALSE(phone.shows("取消发送"));
    phone.advance(2);
  };
  signOut();
  enter();
  const auto before = messages().size(), files = recordings();
  hold(2);
  signOut();
  lift();
  enter();
  EXPECT_EQ(messages().size(), before);
  EXPECT_EQ(recordings(), files);
  EXPECT_TRUE(stack()->canDragBack());
  tap(*partOf<Button>(cellOf(last())));
  EXPECT_TRUE(isOn(service.attachments, last()));
}

TEST_F(VoiceNotes, OneHeardInTheHistoryLosesItsMarkInTheChat) {
  samples.send(SampleMessages::kVoice, other(), me());
  phone.advance(1);
  BaseChat& note = last();
  const auto marks = [&] { return std::ranges::count(cellOf(note).subviews(), false, &View::isHidden); };
  const auto before = marks();
  router::openHistory(note.conversation());
  phone.advance(1);
  const auto& table = dynamic_cast<HistoryViewController&>(*stack()->topViewController()).chatView();
  tap(*table->cellOf(&note)->baseView());
  EXPECT_EQ(table->playingChat, &note);
  EXPECT_EQ(sound.played.size(), 1u);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_EQ(marks(), before - 1);
}

TEST_F(VoiceNotes, ReceivedOnesAreFetchedAndPlayedOneAtATime) {
  service.attachments.setFaults({.stallAt = 10});
  for (int i = 0; i < 2; ++i) samples.send(SampleMessages::kVoice, other(), me());
  phone.advance(1);
  const Spinner* spinner = partOf<Spinner>(cellOf(last()));
  ASSERT_TRUE(spinner && spinner->isAnimating());
  service.attachments.setFaults({});
  phone.advance(1);
  spinner = partOf<Spinner>(cellOf(last()));
  EXPECT_FALSE(spinner && spinner->isAnimating());
  BaseChat &first = *messages().last(2)[0], &second = last();
  const auto* mark = cellOf(second).baseView()->viewWithTag(SharpAngleView::kVoiceMarkTag);
  EXPECT_FALSE(static_cast<const ImageView*>(mark)->image().pixels().isNull()) << "not the pale one any more";
  const auto playing = [] { return chat().chatView()->playingChat; };
  tap(first);
  EXPECT_EQ(playing(), &first);
  EXPECT_FALSE(fileOf(first).unRead());
  EXPECT_TRUE(fileOf(second).unRead());
  EXPECT_NEAR(sound.played.at(0).duration(), 4, 0.03);
  tap(second);
  EXPECT_EQ(playing(), &second);
  const auto isMoving = [&](BaseChat& note) {
    return static_cast<const ImageView*>(cellOf(note).baseView()->viewWithTag(SharpAngleView::kVoiceMarkTag))
        ->isAnimating();
  };
  chat().chatView()->reloadLastData();
  phone.settle();
  EXPECT_TRUE(isMoving(second) && !isMoving(first)) << "also in a row that was made anew";
  chat().chatView()->pausePlayingCell();
  EXPECT_FALSE(isMoving(second));
  chat().chatView()->continuePlayingCell();
  EXPECT_TRUE(isMoving(second));
  tap(second);
  EXPECT_EQ(playing(), nullptr);
  tap(first);
  phone.advance(4);
  EXPECT_EQ(playing(), nullptr);
  EXPECT_EQ(sound.played.size(), 3u);
  tap(second);
  hold(0.05);
  EXPECT_EQ(playing(), nullptr) << "the microphone would hear it";
  lift();
}

TEST_F(VoiceNotes, OneWhoseConnectionBreaksIsFetchedAgainAndPlaysAtTheFirstTap) {
  service.attachments.setFaults({.cutAt = 500});
  samples.send(SampleMessages::kVoice, other(), me());
  phone.advance(1);
  ASSERT_FALSE(message_files::isComplete(fileOf(last())));
  service.attachments.setFaults({});
  phone.advance(5);
  const Spinner* spinner = partOf<Spinner>(cellOf(last()));
  EXPECT_FALSE(spinner && spinner->isAnimating());
  tap(last());
  EXPECT_EQ(sound.played.size(), 1u);
}

TEST_F(VoiceNotes, TheEndOfOneRecordingLeavesTheNextAlone) {
  const auto audio = std::make_shared<AudioController>();
  QList<std::pair<quint32, int>> notes;
  const auto events = std::make_shared<pAudioControllerDelegate>();
  events->audioRecorderSuccWithPath = [&](const QString&, int seconds, quint32 id) {
    notes.append({id, seconds});
  };
  audio->controller = events;
  audio->startRecord();
  phone.advance(1.5);
  audio->startRecord();  // throws the first away
  const quint32 second = audio->saveNameId();
  phone.advance(2.5);
  audio->stopRecord();
  audio->startRecord();  // before the second has been written
  phone.advance(3.5);
  EXPECT_TRUE(audio->recorderIsRecording());
  audio->stopRecord();
  phone.advance(1);
  EXPECT_EQ(notes, (QList<std::pair<quint32, int>>{{second, 2}, {audio->saveNameId(), 3}}));
}

}  // namespace
