using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Phone;

/// <summary>What friends wrote, unread first. Each can be answered once, warmly or coolly.</summary>
public sealed class PhoneMessagesUI : PhoneApp
{
    private const float ReadAlpha = 0.72f;

    /// <summary>Whoever has had the first thread before him for so long has read it.</summary>
    private const double ReadAfter = 1.5;

    /// <summary>And whoever then goes on to the next one, after so long.</summary>
    private const double GoesOnAfter = 0.6;

    /// <summary>How high a bubble is, is known once it has been laid out: until then the last one is looked for anew.</summary>
    private const double Settles = 0.25;
    private const string SubjectColor = "#8A6A2F";

    public Portrait? threadPortrait;
    public Label? threadName;
    public Rectangle? bubbles;
    public ScrollList? thread;
    public AssetKey<Template> bubbleTemplate;
    public Button? warmButton;
    public Button? coolButton;

    [Inject] private PhoneMessageService _messages = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private TownScenes _town = null!;

    private readonly Dictionary<string, SceneObject> _lines = [];
    private string _open = "";
    private double _openSince, _settledAt;

    protected override void OnWake()
    {
        coolButton?.Clicked.Add(() => Reply(0));
        warmButton?.Clicked.Add(() => Reply(1));
    }

    protected override void OnDisable()
    {
        // The first thread stands open by itself: whoever puts the phone away after it has read it.
        if (HasSheet && _lines.ContainsKey(_open) && Time.RealNow - _openSince > GoesOnAfter)
        {
            MarkRead();
        }

        base.OnDisable();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Time.RealNow < _settledAt && bubbles is { ChildCount: > 0 })
        {
            thread?.Show((Rectangle)bubbles.Children[^1]);
        }

        if (HasSheet && _lines.ContainsKey(_open) && Time.RealNow - _openSince > ReadAfter)
        {
            MarkRead();
        }

        if (HasSheet && warmButton is { Object.ActiveSelf: true })
        {
            // The key first goes to the answers, and there it sends one.
            NameKeys(HasFocus(warmButton) || HasFocus(coolButton) ? "KEYS_SEND" : "KEYS_ANSWER");
        }
    }

    protected override void Fill()
    {
        _lines.Clear();
        _open = "";
        foreach (string id in _messages.GetConversationNpcIds().OrderBy(id => _messages.UnreadCountFor(id) > 0 ? 0 : 1))
        {
            if (_messages.GetLatestNpcMessage(id) == null || Add(() => ShowThread(id)) is not { } entry)
            {
                continue;
            }

            _lines[id] = entry;
            Write(entry, "Name", _talks.NameOf(id));
            WriteLast(id);
            Draw(entry, id, 0f);
            entry.Transform.Find("Bond")?.Object.SetActive(false);
            MarkUnread(id);
        }
    }

    /// <summary>Below his name stands what his thread ends with.</summary>
    private void WriteLast(string id) => Write(_lines[id], "Second", PhoneFormat.Shorten(PhoneFormat.LinesOf(_messages.GetLastLine(id)!, _talks, Host.Texts).LastOrDefault().Text ?? ""));

    private void MarkUnread(string id)
    {
        bool isUnread = _messages.UnreadCountFor(id) > 0;
        _lines[id].Transform.Find("Unread")?.Object.SetActive(isUnread);
        if (_lines[id].Get<Group>() is { } group)
        {
            group.Alpha = isUnread || id == _open ? 1f : ReadAlpha;
        }
    }

    private void MarkRead()
    {
        _openSince = double.PositiveInfinity;
        _messages.MarkConversationRead(_open);
        MarkUnread(_open);
    }

    private void ShowThread(string id)
    {
        if (_open != id && _lines.ContainsKey(_open) && Time.RealNow - _openSince > GoesOnAfter)
        {
            MarkRead();
        }

        string before = _open;
        (_open, _openSince) = (id, Time.RealNow);
        if (_lines.ContainsKey(before))
        {
            MarkUnread(before);
        }

        MarkUnread(id);
        if (threadPortrait != null)
        {
            threadPortrait.Person = id;
        }

        threadName?.Text = _talks.NameOf(id);
        while (bubbles?.ChildCount > 0)
        {
            bubbles.Children[0].Object.Destroy();
        }

        InboxMessage? awaited = _messages.GetAwaitedMessage(id);
        List<InboxMessage> said = _messages.GetConversation(id);
        foreach (InboxMessage message in said)
        {
            string about = AboutOf(message, said);
            foreach ((string who, string text) in PhoneFormat.LinesOf(message, _talks, Host.Texts))
            {
                Say(who != id, about.Length > 0 ? $"{InColor(about)}\n{text}" : text);
                about = "";
            }
        }

        if (awaited != null && awaited != said[^1])
        {
            // His words once more, above what one may say to them.
            Say(false, InColor(Quote(awaited)));
        }

        if (IsMeant)
        {
            MarkRead();
        }

        Offer(warmButton, awaited, "_warm");
        Offer(coolButton, awaited, "_cool");
        LinkAnswers();
        NameKeys(awaited != null ? "KEYS_ANSWER" : "KEYS_READ");
        _settledAt = Time.RealNow + Settles;
    }

    /// <summary>What an answer is about, where something else was written in between: then it is quoted, with the name of whoever wrote it.</summary>
    private string AboutOf(InboxMessage message, List<InboxMessage> said)
    {
        int place = said.IndexOf(message);
        return !message.fromPlayer ? SubjectOf(message)
            : said.FindLastIndex(place, asked => message.locKey.StartsWith(asked.locKey + "_", StringComparison.Ordinal)) is >= 0 and var asked && asked < place - 1 ? $"{_talks.NameOf(message.characterId)}: {Quote(said[asked])}" : "";
    }

    /// <summary>Which quest he writes of, and where it goes on as long as it does.</summary>
    private string SubjectOf(InboxMessage message)
    {
        string title = PhoneFormat.SubjectOf(message, Host.Texts);
        return _quests.GetActiveQuests().Concat(_quests.GetAvailableQuests()).FirstOrDefault(quest => quest.message == message.locKey) is not { } quest ? title
            : PlaceNames.Of(quest, _time.CurrentTimeOfDay, _town.Places, Host.Texts) is { } place ? $"{quest.title} · {place}" : quest.title;
    }

    private string Quote(InboxMessage message) => string.Join(' ', PhoneFormat.LinesOf(message, _talks, Host.Texts).Select(static line => line.Text));

    private static string InColor(string about) => $"<color={SubjectColor}>{about}</color>";

    /// <summary>Up and down lead on in the list from the answers as well.</summary>
    private void LinkAnswers()
    {
        List<string> ids = [.. _lines.Keys];
        int open = ids.IndexOf(_open);
        foreach (Button? answer in (ReadOnlySpan<Button?>)[warmButton, coolButton])
        {
            answer?.Above = LineAt(Math.Max(0, open - 1));
            answer?.Below = LineAt(Math.Min(ids.Count - 1, open + 1));
        }

        warmButton?.ToLeft = LineAt(open);

        Button? LineAt(int place) => place < 0 ? null : _lines[ids[place]].Get<Button>();
    }

    private void Say(bool isPlayer, string text)
    {
        if (bubbles == null || Host.Assets.Get(bubbleTemplate) is not { } template)
        {
            return;
        }

        SceneObject line = World.Copy(template, bubbles, active: true);
        line.Get<Row>()!.Align = isPlayer ? Pin.TopRight : Pin.TopLeft;
        line.GetBelow<Surface>()!.Kind = isPlayer ? SurfaceKind.BubbleRight : SurfaceKind.BubbleLeft;
        line.GetBelow<Label>()?.Text = text;
    }

    private void Offer(Button? button, InboxMessage? awaited, string answer)
    {
        button?.Object.SetActive(awaited != null);
        if (awaited != null)
        {
            var reply = new InboxMessage { characterId = _open, locKey = awaited.locKey + answer };
            button?.Object.GetBelow<Label>(true)?.Text = PhoneFormat.LinesOf(reply, _talks, Host.Texts).FirstOrDefault().Text ?? "";
        }
    }

    private void Reply(int choice)
    {
        if (_messages.GetAwaitedMessage(_open) is { } awaited)
        {
            _messages.Reply(awaited.id, choice);
            ShowThread(_open);
            WriteLast(_open);

            // With nothing more to answer one stands on his line again, and reads what he says to it.
            if (IsFocusSeen && !_messages.CanReply(_open))
            {
                _lines[_open].Get<Button>()?.Focus();
            }
        }
    }
}
