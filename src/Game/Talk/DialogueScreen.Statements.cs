using System.Buffers;
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Engine.Sound;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Talk.Voices;

namespace Corvane.Game.Talk;

/// <content>What is said, letter by letter.</content>
public sealed partial class DialogueScreen
{
    /// <summary>A breath before a new thought.</summary>
    private const float BreathSeconds = 0.28f;

    private const float SyllablePitch = 0.015f;

    /// <summary>A sentence begins high and sinks; a question rises at its end, over this share of it.</summary>
    private const float FirstPitch = 1.08f, LastPitch = 0.92f, AskingPitch = 1.2f, AskingShare = 0.25f;
    private const string Vowels = "aeiou";
    private static readonly SearchValues<char> s_ends = SearchValues.Create(".!?");

    /// <summary>How long a picture without words stays, and one in which there is something to read.</summary>
    private const float SilentSeconds = 2.2f, ReadSeconds = 4f;

    /// <summary>Whoever presses so soon after a line has come to its end can't have seen that: he meant its end, not the next line.</summary>
    private const float JustWhole = 0.15f;

    private const float SecondsBeforeSlide = 0.14f, SlideSeconds = 0.09f;
    private const float FadeSeconds = 0.26f, SettledSeconds = 0.4f, DimSeconds = 0.2f;

    /// <summary>The paper is as high as what is written on it: room for the name above, for its edge below, and where it ends.</summary>
    private const float AboveText = 46f, BelowText = 18f, PaperEnd = 1040f;

    /// <summary>What the keys do while an answer is looked for takes more room: there the paper lies above it.</summary>
    private const float AboveKeys = 66f;

    private SpeakerSlot? _active;
    private string _currentSpeaker = "";
    private SoundSource? _localSource;
    private SoundSource? _voice;
    private bool _wantsAll, _inputForNext;

    /// <summary>How long the key is held to skip the scene. A slow picture counts no more than a quick one: a short press is no long one.</summary>
    private const float SkipSeconds = 1f, LongestFrame = 0.05f;

    private bool _isSkipping, _isFirstLine, _isAskedFor, _wasFighting;
    private float _held;

    /// <summary>The last line that was hurried past: the answers that follow may be meant for it.</summary>
    private SubtitlesRequest? _skipped;
    private double _started, _firstSeen, _readAt, _struckAt = double.NegativeInfinity;
    private bool _isAfterFight;

    /// <summary>So long after his last blow he still thinks of the next.</summary>
    private const double Fighting = 2.0;

    /// <summary>Whoever was still striking when it began has seen its first line only after so long, however slowly he strikes.</summary>
    private const double LooksUp = 1.4;

    /// <summary>So long after a fight he may still strike at nobody. What begins by itself then stays, line by line until he stops to look, for as long as its words take: so long, and so much longer for each letter, but never longer than the last.</summary>
    private const double JustFought = 8.0, ReadsFrom = 1.2, ReadsLetter = 0.045, ReadsPicture = 3.0, ReadsLongest = 3.5;

    /// <summary>Hurries through all lines up to the next answer, or to the end; everything that happens in them happens.</summary>
    [Callable]
    public void Skip()
    {
        _isSkipping = true;
        nextDialogue();
    }

    /// <summary>How long the picture that is shown now stays without words, if not as long as any.</summary>
    internal float? SilentTime { get; set; }

    /// <summary>Told of each letter that is reached, for whoever moves faces and pictures with the words.</summary>
    internal Action<int>? Spoken { get; set; }

    /// <summary>On which side of the picture whoever speaks now is seen; nothing where he is in its middle, or not to be seen.</summary>
    internal bool? SpeaksOnRight { get; set; }

    /// <summary>Whether whoever speaks now has no place in the talk.</summary>
    internal bool IsOnlyHeard { get; set; }

    internal bool IsSkipping => _isSkipping;

    /// <summary>Whether the people of the talk play something, and whether it is the player's turn to press the key.</summary>
    public bool IsInGame { get; private set; }

    public bool WantsPress { get; internal set; }

    /// <summary>The people of the talk play something: the key that goes on is theirs.</summary>
    internal void BeginGame()
    {
        (IsInGame, _wantsAll) = (true, false);
        subtitlesGroup?.Object.SetActive(false);
        lineKeys?.SetActive(false);
        skipKeys?.SetActive(false);
    }

    internal void EndGame()
    {
        IsInGame = WantsPress = false;
        lineKeys?.SetActive(true);
        skipKeys?.SetActive(IsStaged);
    }

    /// <summary>Whether the key that goes on has been pressed since the last time somebody asked.</summary>
    internal bool TakePress()
    {
        bool isPressed = _wantsAll;
        _wantsAll = false;
        return isPressed;
    }

    /// <summary>The next button: completes a line that is still being said, else goes on.</summary>
    [Callable]
    public void nextDialogue()
    {
        if (!_isSkipping && IsUnseen)
        {
            return;
        }

        _wantsAll = true;
        _inputForNext = IsWaitingForInput;
        if (IsWaitingChoice && optionButtons[0].CanFocus && !optionButtons.Exists(static answer => answer.IsFocused))
        {
            optionButtons[0].Focus();
        }

        if ((_active ?? _slots[0]).Portrait?.Rectangle is { } portrait)
        {
            Host.Tweens.Finish(portrait);
            portrait.Punch(new Vector3(0f, -15f, 0f), 0.2f);
        }
    }

    /// <summary>Somebody who is still fighting, or hitting back a shuttlecock, hasn't read anything yet.</summary>
    private bool IsUnseen => Time.RealNow < _readAt || (!IsRead && _interface.Actions.IsUnseen(_started, _firstSeen, _isAskedFor)) || (!_isAskedFor && _interface.Actions.IsHammeredSince(_started, _wasFighting));

    /// <summary>A short first line is read before one would have looked round: once it stands there, a press that comes by itself means it.</summary>
    private bool IsRead => IsWaitingForInput && _interface.Actions.IsCalmSince(_firstSeen);

    /// <summary>A picture before the first line is as new to him as the line; whoever strikes on through that hasn't read the next one either.</summary>
    private void BeginLine(double reads)
    {
        _isAfterFight &= _isFirstLine || !_interface.Actions.HasLookedSince(_firstSeen);
        _firstSeen = _isFirstLine ? Time.RealNow : _firstSeen;
        _readAt = _isAfterFight ? Time.RealNow + reads : _readAt;
    }

    protected override void OnFrame()
    {
        _hasLooked |= IsWaitingChoice && optionButtons.FindIndex(static answer => answer.IsFocused) > 0;
        _held = inputButton is { IsPressed: true } && !IsInGame && !IsUnseen ? _held + MathF.Min(LongestFrame, Time.UnscaledFrameTime) : 0f;
        if (_held >= SkipSeconds && !_isSkipping && HoldsGame)
        {
            Skip();
        }
    }

    private void OnSubtitlesRequest(SubtitlesRequest request)
    {
        SetDialogueUIVisible(true);
        _showing?.Stop();
        _showing = Run(Say(request));
    }

    private IEnumerator Say(SubtitlesRequest request)
    {
        StopVoice();
        if (_isSkipping)
        {
            _skipped = TextOf(request).Length > 0 ? request : _skipped;
            yield return null;
            request.Continue();
            yield break;
        }

        (IsWaitingForInput, _wantsAll, _inputForNext) = (false, false, false);
        SpokenText spoken = request.Statement.In(Host.Texts);
        SoundClip? voice = _settings.CensorDialogue ? null : request.Statement.audio;
        string text = TextOf(request);
        if (text.Length == 0)
        {
            BeginLine(request.Line is { Kind: TalkRowKind.Text } ? ReadsPicture : LooksUp);

            // Without a stage there is nothing to see.
            subtitlesGroup?.Object.SetActive(false);
            float silent = request.Line is { Kind: TalkRowKind.Text } ? ReadSeconds : SilentTime ?? SilentSeconds;
            for (float seen = 0f; IsStaged && seen < silent && !_wantsAll; seen += Time.FrameTime)
            {
                yield return null;
            }

            request.Continue();
            yield break;
        }

        SpeakerSlot slot = ChooseSlot(request.Actor);
        bool slides = ShowSpeaker(slot, request);
        if (actorSpeech != null)
        {
            actorSpeech.Text = text;
            actorSpeech.VisibleLetters = 0;
            FitPaper(actorSpeech);
        }

        if (slides)
        {
            yield return Wait.Seconds(SettledSeconds);
        }

        if (voice != null)
        {
            _voice = request.Actor.Transform?.Object.Get<SoundSource>() ?? LocalSource;
            _voice.Clip = voice;
            _voice.Play();
        }

        BeginLine(Math.Clamp(ReadsFrom + ReadsLetter * text.Length, LooksUp, ReadsLongest));
        _isFirstLine = _wantsAll = false;
        SetWobble(boxShakeWhileTyping);
        double begun = Time.Now;
        IEnumerator typing = Type(text, spoken, voice);
        while (typing.MoveNext())
        {
            yield return typing.Current;
        }

        SetWobble(false);
        bool isHurried = _wantsAll;

        if (actorSpeech != null)
        {
            actorSpeech.VisibleLetters = int.MaxValue;
        }

        Spoken?.Invoke(text.Length);
        _inputForNext = false;
        while (_voice is { IsPlaying: true } && !_wantsAll)
        {
            yield return null;
        }

        if (waitForInput && !IsTimed)
        {
            if (!isHurried)
            {
                yield return Wait.Seconds(JustWhole);
            }

            IsWaitingForInput = true;
            waitInputIndicator?.Object.SetActive(true);
            while (!_inputForNext && !_isSkipping)
            {
                yield return null;
            }

            IsWaitingForInput = _inputForNext = false;
            waitInputIndicator?.Object.SetActive(false);
        }
        else
        {
            // Whoever wants to see all of it at once has as long to read it as anybody.
            _wantsAll = false;
            float last = subtitleDelays.finalDelay + MathF.Max(0f, SecondsUntil(spoken, spoken.Text.Length - 1) - (float)(Time.Now - begun));
            for (float read = 0f; read < last && !_wantsAll && !_isSkipping; read += Time.FrameTime)
            {
                yield return null;
            }
        }

        StopVoice();
        request.Continue();
    }

    private string TextOf(SubtitlesRequest request)
    {
        string text = request.Tree.Blackboard.Fill(request.Statement.In(Host.Texts).Text);
        return _settings.CensorDialogue ? CensorshipSystem.CensorText(text) : text;
    }

    /// <summary>Whoever has hurried here still reads what he is asked.</summary>
    private void ShowSkipped()
    {
        if (_skipped is { } asked && actorSpeech != null)
        {
            ShowSpeaker(ChooseSlot(asked.Actor), asked);
            (actorSpeech.Text, actorSpeech.VisibleLetters) = (TextOf(asked), int.MaxValue);
        }

        _skipped = null;
    }

    /// <summary>How high a line reaches with its name, in halves of the picture from its middle.</summary>
    internal float TopOfWords(string line, bool isAnswered = false)
    {
        const float Letter = 17f, Row = 58f, Name = 44f, HalfPage = 540f;
        float rows = MathF.Ceiling(line.Length * Letter / MathF.Max(Letter, actorSpeech?.Rectangle.Width ?? 0f));
        return (HalfPage - PaperEnd + rows * Row + AboveText + BelowText + Name + (isAnswered ? AboveKeys : 0f)) / HalfPage;
    }

    private void FitPaper(Label text, float above = 0f)
    {
        if (subtitlesGroup is { } paper)
        {
            float height = text.ContentHeight(text.Rectangle.Width) + AboveText + BelowText;
            paper.At = paper.At with { Y = PaperEnd - above - height, W = height };
        }
    }

    /// <summary>Letters come with the voice, or at the pace at which one talks. Several may come in one frame.</summary>
    private IEnumerator Type(string text, SpokenText spoken, SoundClip? voice)
    {
        float debt = 0f;
        List<SoundClip> syllables = Host.Assets.Get<SpeechVoices>(SpeechVoices.SharedKey)?.Of(_currentSpeaker).clip ?? typingSounds;
        for (int i = 0; i < text.Length; i++)
        {
            if (voice != null)
            {
                while (_voice is { IsPlaying: true } && _voice.Frame < (i + 1L) * voice.Frames / text.Length && !_wantsAll)
                {
                    yield return null;
                }
            }
            else
            {
                debt += PauseBefore(text, i) + (spoken.Thoughts.Contains(i) ? BreathSeconds : 0f);
                if (IsSyllable(text, i) && syllables.Count > 0)
                {
                    LocalSource.PlayOneShot(SyllableOf(text[i], syllables), Host.Sound.Chance.Between(0.8f, 1.2f), PitchAt(text, i) + Host.Sound.Chance.Between(-SyllablePitch, SyllablePitch));
                }

                while (debt > 0f && !_wantsAll)
                {
                    yield return null;
                    debt -= Time.FrameTime;
                }
            }

            if (_wantsAll && skipOnInput)
            {
                yield break;
            }

            if (actorSpeech != null)
            {
                actorSpeech.VisibleLetters = i + 1;
            }

            Spoken?.Invoke(i);
        }
    }

    /// <summary>A voice has as many syllables for each vowel, in their order.</summary>
    private SoundClip? SyllableOf(char letter, List<SoundClip> syllables)
    {
        int each = syllables.Count / Vowels.Length;
        return each * Vowels.Length == syllables.Count ? syllables[Vowels.IndexOf(char.ToLowerInvariant(letter)) * each + Host.Sound.Chance.Whole(0, each)] : Host.Sound.Pick(syllables);
    }

    private static float PitchAt(string text, int letter)
    {
        int start = text.AsSpan(0, letter).LastIndexOfAny(s_ends) + 1, length = text.AsSpan(letter).IndexOfAny(s_ends);
        int end = length < 0 ? text.Length : letter + length;
        float share = (letter - start) / (float)(end - start), asks = end < text.Length && text[end] == '?' ? MathF.Max(0f, 1f - (1f - share) / AskingShare) : 0f;
        return float.Lerp(float.Lerp(FirstPitch, LastPitch, share), AskingPitch, asks);
    }

    private float PauseBefore(string text, int letter) => subtitleDelays.characterDelay + (letter == 0 || text[letter] != ' ' ? 0f : text[letter - 1] switch
    {
        '.' or '!' or '?' => subtitleDelays.sentenceDelay,
        ',' => subtitleDelays.commaDelay,
        _ => 0f,
    });

    /// <summary>When a letter is reached, counted from the first, if nobody hurries.</summary>
    internal float SecondsUntil(SpokenText spoken, int letter)
    {
        float seconds = 0f;
        for (int i = 0; i <= letter && i < spoken.Text.Length; i++)
        {
            seconds += PauseBefore(spoken.Text, i) + (spoken.Thoughts.Contains(i) ? BreathSeconds : 0f);
        }

        return seconds;
    }

    private static bool IsSyllable(string text, int letter) => IsVowel(text[letter]) && (letter == 0 || !IsVowel(text[letter - 1]));

    private static bool IsVowel(char letter) => "aeiouAEIOU".Contains(letter);

    /// <summary>The name stands where he is seen. Else whoever goes on speaking stays where he is, and somebody else answers from the other side.</summary>
    private SpeakerSlot ChooseSlot(DialogueActor actor)
    {
        SpeakerSlot slot = _slots.Count < 2 || IsOnlyHeard ? _slots[0] : SpeaksOnRight is { } isOnRight ? _slots[isOnRight ? 1 : 0]
            : _active == null ? _slots[0] : actor.Id == _currentSpeaker ? _active : _slots[1 - _slots.IndexOf(_active)];
        (_active, _currentSpeaker) = (slot, actor.Id);
        return slot;
    }

    /// <summary>The picture has changed while his words still stand there: his name goes over to the side on which he is seen now.</summary>
    internal void MoveName(bool onRight)
    {
        SpeakerSlot? slot = _slots.Count < 2 || IsOnlyHeard ? null : _slots[onRight ? 1 : 0];
        if (slot?.NameText != null && _active != null && slot != _active && _active.NameBg is { ActiveSelf: true } name)
        {
            slot.NameText.Text = _active.NameText?.Text ?? "";
            slot.NameBg?.SetActive(true);
            name.SetActive(false);
            _active = slot;
        }
    }

    /// <returns>Whether he comes in from below first.</returns>
    private bool ShowSpeaker(SpeakerSlot slot, SubtitlesRequest request)
    {
        subtitlesGroup?.Object.SetActive(true);
        foreach (SpeakerSlot other in _slots)
        {
            other.NameBg?.SetActive(other == slot && request.Actor.Name.Length > 0);
        }

        if (slot.NameText != null)
        {
            slot.NameText.Text = request.Actor.Name;
        }

        if (heard != null)
        {
            heard.Object.SetActive(IsOnlyHeard && request.Actor.Portrait.Length > 0);
            heard.Person = request.Actor.Portrait;
        }

        // The paper comes with its picture, in one cut.
        bgCanvasGroup?.Alpha = 1f;
        dialogueBoxCanvasGroup?.Alpha = 1f;

        foreach (SpeakerSlot other in _slots)
        {
            if (other != slot && other is { IsOccupied: true, Portrait: { } listener })
            {
                listener.ColorTo(speakerDimColor, DimSeconds);
            }
        }

        if (request.Actor.Portrait.Length == 0 || slot.Portrait == null || IsStaged)
        {
            slot.Clear();
            slot.NameBg?.SetActive(request.Actor.Name.Length > 0);
            return false;
        }

        slot.IsOccupied = true;
        slot.Portrait.PictureName = slot.Picture + request.Actor.Portrait;
        if (slot.PortraitGroup is not { Alpha: < 0.99f } group)
        {
            slot.Portrait.ColorTo(Color.White, DimSeconds);
            return false;
        }

        Rectangle place = slot.Portrait.Rectangle;
        slot.Portrait.KillTweens();
        slot.Portrait.Color = Color.White;
        place.Offset = place.Offset with { Y = slot.ShownY - slot.SlideDistance };
        Host.Tweens.Sequence(slot.Portrait)
            .Insert(SecondsBeforeSlide, place.SlideTo(place.Offset with { Y = slot.ShownY }, SlideSeconds).WithEase(EaseKind.OutQuad))
            .Insert(SecondsBeforeSlide, group.FadeTo(1f, FadeSeconds));
        return true;
    }

    private void ResetSpeakerSlots()
    {
        (_active, _currentSpeaker) = (null, "");
        foreach (SpeakerSlot slot in _slots)
        {
            slot.Clear();
        }
    }

    private SoundSource LocalSource
    {
        get
        {
            if (_localSource == null)
            {
                _localSource = Object.Add<SoundSource>();
                _localSource.Bus = SoundBus.Talk;
            }

            return _localSource;
        }
    }

    private void StopVoice()
    {
        _voice?.Stop();
        _voice = null;
    }
}
