using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>Where two or three stand and talk. The one in slot A speaks; they take turns by changing slots, not places.</summary>
public sealed class ChatAnchor : AmbientAnchorBase
{
    private const int Speaker = 0, Listener = 1;

    public Transform? slotA;
    public Transform? slotB;

    /// <summary>For a third one, where there is room.</summary>
    public Transform? slotC;
    public string[] chatAnimNamesSpeaker = ["Chat_Speaker_1", "Chat_Speaker_2"];
    public string[] chatAnimNamesListener = ["Chat_Listener_1", "Chat_Listener_2"];

    /// <summary>Who is here, the speaker first, and where each stands: a newcomer gets a place that is left.</summary>
    private readonly List<(AmbientNPC Person, Transform? Place)> _talkers = new(3);

    private AmbientNPC? _opener;

    /// <summary>When the first one came; -1 while slot A is empty.</summary>
    public float SlotAClaimTime { get; private set; } = -1f;

    public override AmbientNPCState Activity => AmbientNPCState.Chat;

    public override int SlotCount => slotC == null ? 2 : 3;

    public override int FewestTogether => 2;

    public override bool IsWaitingForCompany => _talkers.Count == 1;

    public override bool IsFree => _talkers.Count < SlotCount;

    public override bool IsEmpty => _talkers.Count == 0;

    /// <summary>Whether there is somebody to talk to.</summary>
    public bool IsFull => _talkers.Count > Listener;

    public override Vector3 AnchorPosition =>
        slotA != null && slotB != null ? (slotA.Position + slotB.Position) * 0.5f : (slotA ?? slotB ?? Transform).Position;

    public override bool TryClaim(AmbientNPC? npc)
    {
        if (npc == null || !IsFree || IndexOf(npc) >= 0)
        {
            return false;
        }

        SlotAClaimTime = IsEmpty ? (float)Time.Now : SlotAClaimTime;
        _talkers.Add((npc, IsVacant(slotA) ? slotA : IsVacant(slotB) ? slotB : slotC));
        return true;
    }

    public override void Release(AmbientNPC npc)
    {
        if (IndexOf(npc) is >= 0 and var index)
        {
            _talkers.RemoveAt(index);
            SlotAClaimTime = IsEmpty ? -1f : SlotAClaimTime;
        }
    }

    public bool IsSpeaker(AmbientNPC npc) => IndexOf(npc) == Speaker;

    public override Transform? PlaceOf(AmbientNPC npc) => GetSlotTransform(npc);

    public override float StaySeconds(AmbientFigurantConfigSO config) =>
        IsFull ? Host.Chance.Between(config.chatDurationMin, config.chatDurationMax) : config.chatPairWindow;

    /// <summary>They take turns at the beat of the one who spoke first.</summary>
    public override AnchorAct NextAct(AmbientNPC npc, AmbientFigurantConfigSO config, bool isFirst)
    {
        if (isFirst)
        {
            _opener = IsSpeaker(npc) ? npc : _opener;
        }
        else if (npc == _opener && IsFull)
        {
            SwapSpeakerListener();
        }

        bool speaks = IsSpeaker(npc);
        string[] clips = speaks ? chatAnimNamesSpeaker : chatAnimNamesListener;
        return new AnchorAct(clips.Length > 0 ? Host.Chance.Pick(clips) : null, Host.Chance.Between(config.chatTurnDurationMin, config.chatTurnDurationMax), speaks);
    }

    public Transform? GetSlotTransform(AmbientNPC npc) => IndexOf(npc) is >= 0 and var index ? _talkers[index].Place : null;

    /// <summary>Everybody looks at who speaks, and he at who spoke before him.</summary>
    public override AmbientNPC? PartnerOf(AmbientNPC npc) => !IsFull || IndexOf(npc) < 0 ? null : _talkers[IsSpeaker(npc) ? Listener : Speaker].Person;

    public void SwapSpeakerListener()
    {
        if (IsFull)
        {
            (AmbientNPC, Transform?) next = _talkers[^1];
            _talkers.RemoveAt(_talkers.Count - 1);
            _talkers.Insert(Speaker, next);
        }
    }

    private bool IsVacant(Transform? place) => !_talkers.Exists(talker => talker.Place == place);

    private int IndexOf(AmbientNPC npc)
    {
        for (int i = 0; i < _talkers.Count; i++)
        {
            if (_talkers[i].Person == npc)
            {
                return i;
            }
        }

        return -1;
    }
}
