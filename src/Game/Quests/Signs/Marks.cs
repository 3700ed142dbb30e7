using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Signs;

/// <summary>
/// Signs on the ground that want feet in the right order. A wrong one begins the round again; what one jumps over doesn't count.
/// Calls: when=rules, free, wrong, gone and won, and in the first round the number of each sign, or its word.
/// </summary>
public sealed class Marks : StepPart
{
    private const float Under = 0.45f, PlaysWithin = 12f, RulesFor = 2.5f;

    /// <summary>Whoever has to know the next sign and hasn't found it for so many seconds sees them all again, until the round is done.</summary>
    private const double Remembers = 14.0;

    /// <summary>On them he is as long as he is no farther from their middle.</summary>
    private const float OnThem = 4.6f, Lens = 48f;

    /// <summary>The signs, and in which order each round wants them: "0 3 5", counted from 0.</summary>
    public List<SceneObject> marks = [];
    public List<string> rounds = [];

    /// <summary>The last rounds in which one has to know them.</summary>
    public int unseen;

    /// <summary>What shows the next one, while it is shown, and what each step sounds like.</summary>
    public SceneObject? next;
    public string right = "Correct";
    public string wrong = "Wrong";

    /// <summary>From so far behind and so high all of them are seen while he is on them; nothing for as usual.</summary>
    public Vector2 seenFrom;

    [Inject] private AudioManager _audio = null!;

    private int[] _order = [];
    private int _round = -1, _at, _on = -1, _told;
    private double _begins = double.PositiveInfinity;
    private bool _hasWon, _isHelped;
    private double _steppedAt;

    /// <summary>Which sign wants a foot now; below 0 for none.</summary>
    public int Wanted => _at < _order.Length ? _order[_at] : -1;

    public override Transform? Target => Wanted >= 0 ? marks[Wanted].Transform : null;

    /// <summary>Nothing leads to what he should know.</summary>
    public override bool IsInHand => _round >= 0 && !IsShown && IsPlayerWithin(PlaysWithin);

    /// <summary>Whether the player is at it.</summary>
    public bool IsPlaying => _round >= 0 && Step.IsOpen && IsPlayerWithin(PlaysWithin);

    private bool IsShown => _isHelped || _round < rounds.Count - unseen;

    internal override bool IsOffered => _hasWon;

    protected override void OnStart() => next?.SetActive(false);

    protected override void OnFrame()
    {
        base.OnFrame();
        Watch();
        if (_hasWon || !Step.IsOpen || Player is not { } player)
        {
            return;
        }

        if (_round < 0)
        {
            if (_begins == double.PositiveInfinity && IsPlayerWithin(PlaysWithin))
            {
                Say("rules");
                _begins = Time.Now + RulesFor;
            }
            else if (Time.Now >= _begins)
            {
                Begin(0);
            }

            return;
        }

        if (!IsShown && Time.Now - _steppedAt > Remembers)
        {
            _isHelped = true;
            marks.ForEach(static mark => mark.SetActive(true));
            Show();
        }

        int on = player.Grounded ? marks.FindIndex(mark => Maths.Level(mark.Transform.Position - player.Transform.Position).Length() < Under) : _on;
        if (on != _on)
        {
            _on = on;
            if (on >= 0)
            {
                Tread(on);
            }
        }
    }

    private protected override void OnInterrupted() => (_round, _order, _begins, _hasWon) = (-1, [], double.PositiveInfinity, false);

    private void Tread(int mark)
    {
        if (mark != Wanted)
        {
            // Whoever turns round on the last one has done nothing wrong.
            if (_at > 0 && mark != _order[_at - 1])
            {
                _audio.PlaySFXAtPosition(wrong, marks[mark].Transform.Position);
                Say("wrong");
                Begin(_round);
            }

            return;
        }

        _audio.PlaySFXAtPosition(right, marks[mark].Transform.Position);
        (_at, _steppedAt) = (_at + 1, Time.Now);
        if (_round == 0 && _at > _told)
        {
            _told = _at;
            Say(_at);
        }

        if (_at < _order.Length)
        {
            Show();
        }
        else if (_round + 1 < rounds.Count)
        {
            Say(_round + 1 == rounds.Count - unseen ? "gone" : "free");
            (_isHelped, _steppedAt) = (false, Time.Now);
            Begin(_round + 1);
        }
        else
        {
            _hasWon = true;
            next?.SetActive(false);
            Say("won");
            Finish();
        }
    }

    /// <summary>Turns with the player's own eye, so that ahead stays ahead.</summary>
    private void Watch()
    {
        bool isWatched = seenFrom != Vector2.Zero && _round >= 0 && !_hasWon && Step.IsOpen && IsPlayerWithin(OnThem);
        if (isWatched && Player?.Get<PlayerCameraController>() is { } eye)
        {
            LookFrom(Transform.Position - Vector3.Transform(Vector3.UnitZ, Maths.Turn(eye.GetYaw())) * seenFrom.X + Vector3.UnitY * seenFrom.Y, Transform.Position, Lens, 0.8f);
        }
        else
        {
            LookAway();
        }
    }

    private void Begin(int round)
    {
        // Whoever stands on the first one already needn't leave it.
        (_round, _at, _on) = (round, 0, -1);
        _order = [.. rounds[round].Split(' ').Select(int.Parse)];
        marks.ForEach(mark => mark.SetActive(IsShown));
        Show();
    }

    private void Show()
    {
        if (next != null)
        {
            next.SetActive(IsShown);
            next.Transform.Position = marks[Wanted].Transform.Position;
        }
    }
}
