using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// Pictures that lie on their faces. Whoever comes bends over them, and the interact key turns over one after the other; whoever walks
/// on stands up again. Calls: a number, or its word, for each.
/// </summary>
public sealed class TurnsOver : StepPart
{
    /// <summary>From so far he bends over them by himself.</summary>
    private const float Near = 3.6f;

    /// <summary>From so far above a picture, and so much before it, he looks at it, for so long.</summary>
    private const float Above = 0.58f, Before = 0.12f, ToMiddle = 0.07f, Lens = 34f, Seconds = 2.6f;

    /// <summary>What he turns to next may lie on the same table: so long he still looks at it.</summary>
    private const float Lingers = 0.7f;

    /// <summary>One press turns one picture.</summary>
    private const double Rest = 0.45;

    private const float LensForAll = 40f, TableHeight = 0.86f;

    /// <summary>So far below a picture, and below all of them, the key is shown.</summary>
    private const float BelowOne = 0.1f, BelowAll = 0.3f;
    private const string Sound = "PageTurn";

    [MustBeSet] public List<SceneObject> backs = [];
    [MustBeSet] public List<SceneObject> faces = [];

    /// <summary>From there he sees all of them.</summary>
    [MustBeSet] public Transform? eye;

    [Inject] private AudioManager _audio = null!;
    [Inject] private GameManager _game = null!;

    private int _turned;
    private bool _hasStoodUp, _isFinished;
    private double _turnedAt = double.NegativeInfinity;

    public override bool IsInHand => IsLookedAt;

    internal override bool HasHisEyes => IsLookedAt;

    /// <summary>Below the pictures, or below the one that he holds before his eyes.</summary>
    internal override Vector3? SignPlace => !IsLookedAt ? null
        : IsClose ? faces[_turned - 1].Transform.Position + Transform.Forward * BelowOne : Transform.PointToWorld(new Vector3(eye!.LocalPosition.X, TableHeight, BelowAll));

    /// <summary>Whoever was interrupted while somebody had a word for it looks once more.</summary>
    internal override bool IsOffered => !IsLastOne || _isFinished;

    internal override bool HasKey => !_isFinished;

    private bool IsLastOne => _turned == faces.Count;

    private bool IsClose => Time.Now - _turnedAt < Seconds;

    internal override bool OnKey()
    {
        if (IsLastOne || Time.Now - _turnedAt < Rest)
        {
            return false;
        }

        BendDown();
        (_turned, _turnedAt) = (_turned + 1, Time.Now);
        Show();
        SceneObject face = faces[_turned - 1];
        _audio.PlaySFXAtPosition(Sound, face.Transform.Position);
        Vector3 picture = face.Transform.Position - Transform.Forward * ToMiddle;
        LookFrom(picture + Vector3.UnitY * Above + Transform.Forward * Before, picture, Lens, 0.3f);
        FallSilent();
        Say(_turned);
        if (!IsLastOne)
        {
            Step.Count();
        }

        return true;
    }

    protected override void OnStart() => Show();

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isFinished || !Step.IsOpen)
        {
            return;
        }

        if (IsLastOne)
        {
            if (!IsClose)
            {
                _isFinished = true;
                LookAwayAfter(Lingers);
                FreePlayer();
                Finish();
            }
        }
        else if (!IsLookedAt)
        {
            if (!_hasStoodUp && !_game.IsInteractionLocked && IsPlayerWithin(Near))
            {
                BendDown();
            }
        }
        else if (Player is { Input: { } input } && input.move != Vector2.Zero)
        {
            _hasStoodUp = true;
            LookAway();
            FreePlayer();
        }
        else if (!IsClose)
        {
            LookAtAll();
        }
    }

    private protected override void OnRestored(int done)
    {
        _turned = Math.Min(done, faces.Count - 1);
        Show();
    }

    private void BendDown()
    {
        if (!IsLookedAt && Player is { } player)
        {
            HoldPlayer(player);
            LookAtAll();
        }
    }

    private void LookAtAll() => LookFrom(eye!.Position, Transform.PointToWorld(eye.LocalPosition with { Y = TableHeight, Z = 0f }), LensForAll);

    private void Show()
    {
        for (int i = 0; i < faces.Count; i++)
        {
            backs[i].SetActive(i >= _turned);
            faces[i].SetActive(i < _turned);
        }
    }
}
