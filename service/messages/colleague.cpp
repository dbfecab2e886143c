#include "service/messages/colleague.h"
#include "store/records/sync/message_kind.h"

Colleague::Colleague(ImServer& server)
    : script{{"你好", "你好！有什么可以帮你的吗？"},
             {"在吗", "在的，请说。"},
             {"开会", "好的，会议室我来订，时间定了告诉你。"},
             {"会议", "收到，我会准时参加。"},
             {"谢谢", "不客气 😊"},
             {"吗？", "我确认一下，稍后回复你。"},
             {"？", "这个问题问得好，我想一想。"}},
      smallTalk{"好的，收到。", "明白了，我马上处理。", "没问题！", "我这边正在看，十分钟后给你结果。",
                "👍 就这么办。"},
      server_(server) {
  const auto isOurs = [&server](quint32 personId) { return !server.hasClient(personId); };
  server.friends().accepts = server.groups().accepts = isOurs;
  server.post().onDelivery = [this, isOurs](quint32 personId, const Conversation& conversation,
                                            const Post& post) {
    if (isOurs(personId)) read(personId, conversation, post);
  };
}

void Colleague::read(quint32 personId, const Conversation& conversation, const Post& post) {
  BaseChatSendVo text;
  if (post.cmd != 74 || !text.parseWithData(post.content)) return;
  // Only to somebody with a client, or two of them would talk for ever.
  if (text.senderId == personId || !server_.hasClient(text.senderId)) return;
  BaseChatSendVo answer;
  answer.type = text.type;
  if (conversation.kind == message_kind::kSingleChat) {
    answer.recverIds = {text.senderId};
  } else {
    // In a group one answers when one is spoken to.
    const auto isMeant = [personId](const YWChatInfo& mention) { return mention.contactId == personId; };
    if (std::ranges::none_of(text.atInfos, isMeant)) return;
    answer.recverIds = text.recverIds;
    // The list of a conversation's members leaves out who wrote.
    if (conversation.kind == message_kind::kGroupChat) answer.recverIds += text.senderId;
  }
  answer.context = answerTo(text.context);
  const int id = ++lastAnswer_;
  answers_[id] = Timer::once(thinkingTime, [this, id, personId, answer] {
    server_.chat().sendText(personId, answer);
    answers_.erase(id);
  });
}

QString Colleague::answerTo(const QString& text) {
  for (const Line& line : script) {
    if (text.contains(line.heard)) return line.answer;
  }
  return smallTalk.isEmpty() ? text : smallTalk[said_++ % smallTalk.size()];
}
