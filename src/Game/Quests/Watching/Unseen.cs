using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// Something that is never where it was, or what it was, once nobody has looked for a moment. Each time the player sees it anew it
/// gets a remark: when=1 or when=one, and so on. After its last change the key does what it does there, and the step is done. Who
/// presses it before that hears when=knock, and then knock_again.
/// </summary>
public sealed class Unseen : StepPart
{
    private const float SeenWithin = 30f, Near = 9f;

    /// <summary>Whoever stands at it knows of it, wherever he looks.</summary>
    private const float Beside = 1.5f;

    /// <summary>It is small, and the player often stands right beside it.</summary>
    private const float BesidePicture = 0.4f;

    /// <summary>So long nobody may look.</summary>
    public float after = 1f;

    /// <summary>Where it goes, from its first place, and what it turns into: one after the other. A place is ground that one can stand on.</summary>
    public List<Vector3> places = [];
    public List<SceneObject> looks = [];

    /// <summary>Where the kite leads once he has seen it, for something beside which one would wait in vain.</summary>
    public Transform? aside;

    /// <summary>What the step says once it is worth coming back.</summary>
    [TextKey("Quest")] public string turned = "";

    /// <summary>What is heard when it happens.</summary>
    public string sound = "";

    /// <summary>Whether nobody has to press anything: the step is done when he sees it for the last time.</summary>
    public bool isSeenOnly;

    [Inject] private AudioManager _audio = null!;
    [Inject] private Sight _sight = null!;

    private Vector3 _home;
    private float _unseen;
    private int _remarks;
    private bool _wasSeen, _isKnocked;

    /// <summary>How often it has changed.</summary>
    public int Changes { get; private set; }

    public override bool IsUnderWay => Step.IsOpen;

    /// <summary>Whether it would go on changing if he looked elsewhere.</summary>
    public bool IsStaredAt => _wasSeen && Changes < Last && !Step.IsToCome && IsPlayerWithin(Near);

    public override bool MayLeave => !IsSeen;

    public override string Task => Changes >= Last ? turned : "";

    public override Transform? Target => _wasSeen && Changes < Last ? aside : null;

    internal override bool IsOffered => Changes >= Last && (!isSeenOnly || _remarks > Last);

    internal override bool OnSpokenTo()
    {
        if (_isKnocked)
        {
            return Say("knock_again");
        }

        return _isKnocked = SayAll("knock");
    }

    private int Last => Math.Max(places.Count, looks.Count - 1);

    private bool IsSeen => IsPlayerWithin(SeenWithin) && _sight.Sees(Transform.Position, BesidePicture);

    protected override void OnWake()
    {
        _home = Transform.Position;
        ShowLook();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Step.IsToCome || Time.FrameTime <= 0f)
        {
            return;
        }

        if (IsSeen)
        {
            (_wasSeen, _unseen) = (true, 0f);
            Remark();
            return;
        }

        _wasSeen |= IsPlayerWithin(Beside);
        _unseen += Time.FrameTime;
        if (_wasSeen && _unseen > after && Changes < Last)
        {
            Change();
        }
    }

    private void Remark()
    {
        if (_remarks > Changes)
        {
            return;
        }

        _remarks = Changes + 1;
        Say(_remarks);
        if (isSeenOnly && Changes >= Last)
        {
            Finish();
        }
    }

    private void Change()
    {
        Vector3 place = Changes < places.Count ? _home + places[Changes] : Transform.Position;
        if (Changes < places.Count && Host.Navigation.Nearest(place, 3f, out Vector3 ground))
        {
            place = ground;
        }

        if ((_sight.Sees(place, BesidePicture) && IsPlayerWithin(SeenWithin)) || (Player is { } player && Vector3.Distance(player.Transform.Position, place) < Beside))
        {
            // He looks just where it would go, or stands there.
            return;
        }

        _wasSeen = false;
        Changes++;
        Transform.Position = place;
        ShowLook();
        if (sound.Length > 0)
        {
            _audio.PlaySFXAtPosition(sound, place);
            if (!isSeenOnly)
            {
                // Whoever was sent away hears that he may come back.
                _remarks = Changes + 1;
                Say(_remarks);
            }
        }
    }

    private void ShowLook()
    {
        for (int i = 0; i < looks.Count; i++)
        {
            looks[i].SetActive(i == Math.Min(Changes, looks.Count - 1));
        }
    }
}
