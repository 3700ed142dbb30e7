using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Social;

/// <summary>Who has the word while the game goes on: his lips move, his hands too where they are free, and whoever stands with him looks at him.</summary>
public sealed class Speech(Host host)
{
    /// <summary>So near to where a voice comes from stands whose it is, and so far from the player nobody is seen to speak.</summary>
    private const float AtVoice = 1.2f, Seen = 20f;

    /// <summary>One looks for him while one reads what he says, and a little longer, in seconds.</summary>
    private const double Sought = 6.0;

    private const float HandsRise = 0.35f, HandsSink = 0.5f;
    private static readonly string[] s_tells = ["gesture_tell", "gesture_insist"], s_asks = ["gesture_ask", "gesture_tell"];

    private PersonFigure? _speaker;
    private MotionClip? _hands;
    private int _lines;

    /// <summary>Who speaks now; nothing for nobody.</summary>
    public Transform? Speaker => _speaker is { IsDestroyed: false } speaker ? speaker.Player?.Transform : null;

    /// <summary>Who speaks in a talk that is staged; nobody outside of one.</summary>
    public Transform? OnStage { get; set; }

    /// <param name="body">Whose model the speaker has; nothing for whoever stands right there.</param>
    public void Begin(string body, Vector3 place, bool asks)
    {
        End();
        _speaker = Find(body, place);
        if (_speaker is not { Player: { } clips } speaker)
        {
            return;
        }

        speaker.IsTalking = true;
        speaker.SoughtUntil = host.Time.Now + Sought;
        if (clips is { Current.Clip.Name: { } stance } && (stance.StartsWith("stand_", StringComparison.Ordinal) || stance == "idle")
            && clips.Layers[ClipPlayer.BearingLayer].Weight <= 0f && clips.Layers[ClipPlayer.StoryLayer].Weight <= 0f)
        {
            string[] hands = asks ? s_asks : s_tells;
            _hands = host.Animation.ClipOf(hands[_lines++ % hands.Length]);
            clips.Layers[ClipPlayer.BearingLayer].Parts = BodyParts.UpperBody;
            clips.Play(_hands, HandsRise, ClipPlayer.BearingLayer);
        }
    }

    /// <summary>Whether somebody is near enough to be seen speaking.</summary>
    public bool IsSeen(string body, Vector3 place) => Find(body, place) != null;

    /// <param name="seconds">In which his hands sink.</param>
    public void End(float seconds = HandsSink)
    {
        if (_speaker is { IsDestroyed: false, Player: { } clips } speaker)
        {
            speaker.IsTalking = false;
            if (_hands != null && clips.IsPlaying(_hands, ClipPlayer.BearingLayer))
            {
                clips.Layers[ClipPlayer.BearingLayer].FadeTo(0f, seconds);
            }
        }

        (_speaker, _hands) = (null, null);
    }

    private PersonFigure? Find(string body, Vector3 place)
    {
        PersonFigure? nearest = null;
        float least = body.Length > 0 ? Seen : AtVoice;
        IReadOnlyList<Renderer> seen = host.Picture.Renderers;
        for (int i = 0; i < seen.Count; i++)
        {
            if (seen[i] is PersonFigure { Presence: >= 1f } person && (body.Length == 0 || person.Person == body)
                && Vector3.Distance(person.Transform.Position, place) is var away && away < least)
            {
                (nearest, least) = (person, away);
            }
        }

        return nearest;
    }
}
